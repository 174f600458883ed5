import { inject, Injectable } from '@angular/core';
import type { SchemaRequest } from 'firebase/ai';
import { AppStore } from '../../store/app-store';
import { findBy } from '../../store/find-by';
import type { EquipmentCategory } from '../equipment';
import { AiService, type InlineImage } from './ai-service';

const findCategory = findBy<EquipmentCategory, 'plantCategoryId'>('plantCategoryId');

/** What a photo tells about an item; null where it tells nothing. */
export interface EquipmentAiResult {
  make: string | null;
  model: string | null;
  name: string | null;
  description: string | null;
  /** One that the organisation has. */
  categoryId: number | null;
  categoryName: string | null;
  categoryMatched: boolean;
  hasUsableResults: boolean;
  tokensUsed: number;
}

const answer = (type: string, description: string) => ({ type, description, nullable: true });
const answers = {
  make: answer('string', 'The manufacturer or brand of the equipment'),
  model: answer('string', 'The model number or model name'),
  name: answer('string', 'A descriptive name for the equipment'),
  description: answer('string', 'A brief description of the equipment'),
  categoryId: answer('number', 'The categoryId from the provided category list'),
};
/** Every key is in the reply, with null where the photo does not tell. */
const EquipmentAiResponseSchema = {
  type: 'object',
  nullable: false,
  properties: answers,
  required: Object.keys(answers),
} as SchemaRequest;

/** Reads from a photo what an item of equipment is. */
@Injectable({ providedIn: 'root' })
export class EquipmentAiService {
  private readonly aiService = inject(AiService);
  private readonly store = inject(AppStore);

  async analyzeEquipmentImage(image: InlineImage): Promise<EquipmentAiResult> {
    const categories = this.store.getState().equipmentState.equipmentCategories ?? [];
    const { result, tokensUsed } = await this.aiService.analyzeImageWithSchema(
      buildEquipmentPrompt(categories),
      image,
      EquipmentAiResponseSchema,
    );
    return validateAndMapResponse(result, categories, tokensUsed);
  }
}

export function buildCategoryListForPrompt(categories: EquipmentCategory[]): string {
  const entries = categories.map(({ name, plantCategoryId, parentCategoryId }) => ({
    name,
    categoryId: plantCategoryId,
    parentCategoryName: (parentCategoryId && findCategory(categories, parentCategoryId)?.name) || null,
  }));
  return JSON.stringify(entries, null, 2);
}

const buildEquipmentPrompt = (categories: EquipmentCategory[]) =>
  `You are analyzing an image of equipment to extract information for an equipment management system.

Your task is to extract the following information if visible or determinable from the image:

1. **make**: The manufacturer or brand of the equipment (e.g., "Northwind", "Halden", "Corvo")
2. **model**: The model number or model name if visible (e.g., "NW420DX90AB", "HX300")
3. **name**: A descriptive name for the equipment that would help identify it (e.g., "Northwind Refrigerator", "Commercial Display Freezer")
4. **description**: A brief description of the equipment and any visible features or characteristics
5. **categoryId**: The ID of the most appropriate category from the list below

IMPORTANT RULES:
1. Only provide values you are confident about based on what is visible in the image
2. Set fields to null if the information is not clearly visible or determinable
3. For categoryId, ONLY return a categoryId from the provided list above. Use the parentCategoryName to understand the category hierarchy. If none fit well, set it to null
4. Do not make up or guess information - it's better to leave a field null than to provide incorrect data
5. For the name field, create a descriptive name that combines the make/model if available, or describes the equipment type

Analyze the image and provide your response.

Available categories (JSON array with name, categoryId, and parentCategoryName for context):
${buildCategoryListForPrompt(categories)}`;

/** Fails for a reply that is not what was asked for. */
export function validateAndMapResponse(
  response: unknown,
  categories: EquipmentCategory[],
  tokensUsed: number,
): EquipmentAiResult {
  const reply = response as Record<keyof typeof answers, unknown>;
  const category = findCategory(categories, reply.categoryId as number);
  const texts = {
    make: normalizeStringValue(reply.make),
    model: normalizeStringValue(reply.model),
    name: normalizeStringValue(reply.name),
    description: normalizeStringValue(reply.description),
  };
  return {
    ...texts,
    categoryId: category?.plantCategoryId ?? null,
    categoryName: category?.name ?? null,
    categoryMatched: !!category,
    hasUsableResults: !!category || Object.values(texts).some(Boolean),
    tokensUsed,
  };
}

function normalizeStringValue(value: unknown): string | null {
  if (value == null) return null;
  if (typeof value !== 'string') throw new TypeError('The model answered something else than text');
  return value.trim() || null;
}
