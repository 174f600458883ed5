import { inject, Injectable, signal } from '@angular/core';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { AppStore } from '../store/app-store';
import { workWhileSignedIn } from '../store/while-signed-in';
import { UnknownOutcome } from './workflow-service';

/** The user may tap the overlay away and leave: the change is on its way. */
const LONGEST_CHANGE_MS = 600_000;

/** Changes a workflow in one way at a time, whatever page asks for it. */
@Injectable({ providedIn: 'root' })
export class WorkflowChanges {
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly underWay = signal<readonly (number | null | undefined)[]>([]);

  /** Also from a page that the user has left since. */
  isUnderWay(workflowContainerId: number | null | undefined): boolean {
    return this.underWay().includes(workflowContainerId);
  }

  async make(
    workflowContainerId: number | null | undefined,
    work: (signal: AbortSignal) => Promise<void>,
    reportFailure: () => void,
  ): Promise<void> {
    if (this.isUnderWay(workflowContainerId)) return;
    this.underWay.update(ids => [...ids, workflowContainerId]);
    const loadingId = await this.popUpService.showLoading(null, LONGEST_CHANGE_MS);
    await workWhileSignedIn(this.store, signal =>
      work(signal).catch((error: unknown) => {
        if (signal.aborted) return;
        Logger.log(LogLevel.ERROR, 'workflow-changes', 'make', 'The workflow has not changed', error);
        if (error instanceof UnknownOutcome) this.reportNothingKnown();
        else reportFailure();
      }),
    );
    this.underWay.update(ids => ids.filter(id => id !== workflowContainerId));
    void this.popUpService.dismiss(loadingId);
  }

  private reportNothingKnown(): void {
    const message = 'It is not known whether this has reached the server. Please open the workflow again to find out.';
    void this.popUpService.showAlert({ message, buttons: ['Ok'] });
  }
}
