import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { APP_ENVIRONMENT } from '../../store/app-environment';
import { AiService } from './ai-service';

test('a photo is analysed on an iPhone that cannot join signals yet', async () => {
  vi.stubGlobal('AbortSignal', Object.assign(class extends AbortSignal {}, { any: undefined }));
  const parts = [{ text: '{"make":"North"}' }];
  vi.stubGlobal('fetch', async () => Response.json({ candidates: [{ content: { role: 'model', parts } }] }));
  const identity = { apiKey: 'key', appId: 'app', projectId: 'project' };
  TestBed.configureTestingModule({ providers: [{ provide: APP_ENVIRONMENT, useValue: { identity } }] });
  const photo = { mimeType: 'image/jpeg', data: '' };
  const { result } = await TestBed.inject(AiService).analyzeImageWithSchema('What is it?', photo, {} as never);
  expect(result).toEqual({ make: 'North' });
});
