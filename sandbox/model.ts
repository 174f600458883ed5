import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Hono } from 'hono';
import type { RequestVariables } from './request-log.ts';

type Part = { text: string } | { inlineData: { data: string } };

/** What the model reads from the photos in `photos/`; from any other, nothing. */
const read: Record<string, { category: string; [answer: string]: string }> = {
  excavator: {
    make: 'Northrock',
    model: 'XR 215',
    name: 'Northrock Excavator',
    description: 'Tracked excavator, 21.5 t, orange',
    category: 'Earthmoving',
  },
  fridge: {
    make: 'Frostline',
    model: 'F 140',
    name: 'Frostline Fridge',
    description: 'Upright fridge with two doors',
    category: 'Chillers',
  },
};
const photos = Object.keys(read).map(name => [name, readPhoto(name)]);

/** The hosted model, as the `firebase` package asks it. */
export function modelRoutes() {
  const routes = new Hono<{ Variables: RequestVariables }>();
  routes.post('/v1beta/projects/:project/locations/:location/publishers/google/models/:call', c => {
    const [{ parts }] = (c.get('body') as { contents: { parts: Part[] }[] }).contents;
    const prompt = parts.map(part => ('text' in part ? part.text : '')).join('');
    const photo = parts.map(part => ('inlineData' in part ? part.inlineData.data : '')).join('');
    const [name] = photos.find(([, data]) => data === photo) ?? [''];
    const { category, ...found } = read[name] ?? { make: null, model: null, name: null, description: null };
    // the list of categories ends the prompt
    const categories: { name: string; categoryId: number }[] = JSON.parse(prompt.slice(prompt.lastIndexOf('\n[')));
    const categoryId = categories.find(({ name }) => name === category)?.categoryId ?? null;
    const text = JSON.stringify({ ...found, categoryId });
    return c.json({
      candidates: [{ index: 0, finishReason: 'STOP', content: { role: 'model', parts: [{ text }] } }],
      usageMetadata: { promptTokenCount: 800, candidatesTokenCount: 60, totalTokenCount: 860 },
    });
  });
  return routes;
}

function readPhoto(name: string): string {
  return readFileSync(join(import.meta.dirname, 'photos', `${name}.png`), 'base64');
}
