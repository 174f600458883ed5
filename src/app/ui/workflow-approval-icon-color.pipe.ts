import { inject, Pipe, type PipeTransform } from '@angular/core';
import { AppStore } from '../store/app-store';

/** The colour of a form category, or "none". */
@Pipe({ name: 'WorkflowApprovalIconColorPipe' })
export class WorkflowApprovalIconColorPipe implements PipeTransform {
  private readonly store = inject(AppStore);

  transform(category: string | null | undefined): string {
    const categories = this.store.getState().formState.formCategoryList;
    return (category && categories?.find(({ name }) => name === category)?.colour) || 'none';
  }
}
