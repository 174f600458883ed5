import { inject, Injectable } from '@angular/core';
import type { GenerativeModel, SchemaRequest } from 'firebase/ai';
import { APP_ENVIRONMENT } from '../../store/app-environment';

export const AI_MODEL_NAME = 'gemini-2.5-flash';

const PATIENCE_MSECS = 60_000;

/** The client needs it for each request; iPhones have had it since iOS 17.4. */
function anyOf(signals: Iterable<AbortSignal>): AbortSignal {
  const any = new AbortController();
  for (const signal of signals) {
    if (signal.aborted) any.abort(signal.reason);
    signal.addEventListener('abort', () => any.abort(signal.reason), { signal: any.signal });
  }
  return any.signal;
}

/** A picture as it travels inside a request. */
export interface InlineImage {
  mimeType: string;
  /** In base64. */
  data: string;
}

/** Asks the model that the app's cloud project hosts. */
@Injectable({ providedIn: 'root' })
export class AiService {
  private readonly environment = inject(APP_ENVIRONMENT);

  /** Not without a cloud project. */
  get isAvailable(): boolean {
    const { apiKey, appId, projectId } = this.environment.identity;
    return !!apiKey && !!appId && !!projectId;
  }

  /** The answer is text as the schema asks for; it has yet to be checked. */
  async analyzeImageWithSchema(
    prompt: string,
    inlineData: InlineImage,
    responseSchema: SchemaRequest,
  ): Promise<{ result: unknown; tokensUsed: number }> {
    const model = await this.loadModel(responseSchema);
    const parts = [{ text: prompt }, { inlineData }];
    const { response } = await model.generateContent({ contents: [{ role: 'user', parts }] });
    return { result: JSON.parse(response.text()), tokensUsed: response.usageMetadata?.totalTokenCount ?? 0 };
  }

  /** Few users ever need the client. */
  private async loadModel(responseSchema: SchemaRequest): Promise<GenerativeModel> {
    const [{ initializeApp }, ai] = await Promise.all([import('firebase/app'), import('firebase/ai')]);
    const { emulator, ...options } = this.environment.identity;
    AbortSignal.any ??= anyOf;
    return ai.getGenerativeModel(
      ai.getAI(initializeApp(options), { backend: new ai.AgentPlatformBackend() }),
      { model: AI_MODEL_NAME, generationConfig: { responseMimeType: 'application/json', responseSchema } },
      { timeout: PATIENCE_MSECS, baseUrl: emulator },
    );
  }
}
