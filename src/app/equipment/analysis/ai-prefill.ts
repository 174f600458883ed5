import { inject, Injectable } from '@angular/core';
import { AnalyticService } from '../../notifications/analytic-service';
import type { CapturedImage } from '../../services/file-service';
import { EquipmentAnalyticsEvents as events } from '../equipment-analytics-events';
import type { EquipmentFormStructure } from '../equipment-core-fields';
import { PhotoSource } from '../equipment-image-capture-service';
import { type EquipmentForm, EquipmentTreeBuildingService } from '../form/equipment-tree-building-service';
import { AiAnalysisErrorType } from './ai-analysing-equipment-photo.component';
import type { EquipmentAiResult } from './equipment-ai-service';

/** Puts what a photo told into the form of a new item, and counts how much of that the user keeps. */
@Injectable()
export class AiPrefill {
  private readonly analyticService = inject(AnalyticService);
  private readonly equipmentTreeBuildingService = inject(EquipmentTreeBuildingService);

  /** Until the user goes on by hand. */
  isAiFlow = false;
  private result?: EquipmentAiResult;

  fill({ controls }: EquipmentForm, result: EquipmentAiResult, image: CapturedImage): void {
    this.result = result;
    const { make, model, name, categoryName, categoryId } = controls.keyinformation.controls;
    for (const [control, value] of [
      [make, result.make],
      [model, result.model],
      [name, result.name],
      [categoryName, result.categoryName],
      [categoryId, result.categoryId],
    ] as const) {
      if (value === null) continue;
      control.markAsDirty();
      control.setValue(value);
    }
    const { attachments } = controls.photo.controls;
    attachments.setValue(image);
    attachments.markAsDirty();
  }

  /** It can be filled in once the category has brought the field, and never over what the user has typed. */
  fillDescription(form: EquipmentForm, shown: EquipmentFormStructure): void {
    const control = this.findDescription(form, shown);
    if (!this.result?.description || !control || control.value) return;
    control.setValue(this.result.description);
    control.markAsDirty();
  }

  logSaved(form: EquipmentForm, shown: EquipmentFormStructure): void {
    const { result } = this;
    if (result) {
      const { make, model, name, categoryId } = form.controls.keyinformation.value;
      this.logAccuracy('make', result.make, make);
      this.logAccuracy('model', result.model, model);
      this.logAccuracy('name', result.name, name);
      this.logAccuracy('category', result.categoryId, categoryId);
      const description = this.findDescription(form, shown);
      if (description) this.logAccuracy('description', result.description, description.value);
    }
    this.log(this.isAiFlow ? events.SUCCESS_AI : events.SUCCESS_MANUAL);
  }

  logCancelled(): void {
    this.log(this.isAiFlow ? events.CANCEL_AI : events.CANCEL_MANUAL);
  }

  goOnManually(error: AiAnalysisErrorType, source: PhotoSource): void {
    this.isAiFlow = false;
    this.log(events.CANCEL_AI);
    const isCamera = source === PhotoSource.Camera;
    if (error === AiAnalysisErrorType.PROCESSING_ERROR) {
      this.log(isCamera ? events.ERROR_SNAP_AI : events.ERROR_UPLOAD_AI);
    } else {
      this.log(isCamera ? events.NO_CONTENT_SNAP_AI : events.NO_CONTENT_UPLOAD_AI);
    }
    this.log(events.CREATE_MANUAL);
  }

  private findDescription(form: EquipmentForm, { sections }: EquipmentFormStructure) {
    const section = sections.find(({ fields }) => fields.some(isDescription));
    if (!section) return undefined;
    const group = form.controls[this.equipmentTreeBuildingService.getFormSectionName(section.id)];
    return group.controls[section.fields.find(isDescription)!.formControlName];
  }

  private logAccuracy(field: string, found: string | number | null, saved: unknown): void {
    if (found === null) return this.log(events.NO_RESULT_AI_PREFIX + field);
    const isKept =
      String(saved ?? '')
        .trim()
        .toLowerCase() === String(found).trim().toLowerCase();
    this.log((isKept ? events.ACCEPTED_AI_PREFIX : events.REJECTED_AI_PREFIX) + field);
  }

  private log(name: string): void {
    this.analyticService.logEvent({ name });
  }
}

const isDescription = ({
  variableMapping,
  customFieldId,
}: EquipmentFormStructure['sections'][number]['fields'][number]) =>
  !!customFieldId && variableMapping === 'description';
