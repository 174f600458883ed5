import { Component, computed, output } from '@angular/core';
import { Configuration } from '../../store/configuration';
import { RowIconComponent } from '../../ui/row-icon.component';
import { CommonInlineFooterComponent } from './common-inline-footer.component';
import { CommonInlineHeaderComponent } from './common-inline-header.component';
import { InlineCard } from './inline-card';
import { TickBoxComponent } from './tick-box.component';

/** The header of a section that its answer opens. It is answered in place, whatever the setting for other cards. */
@Component({
  selector: 'app-conditional-section-component',
  imports: [CommonInlineFooterComponent, CommonInlineHeaderComponent, RowIconComponent, TickBoxComponent],
  templateUrl: './conditional-section.component.html',
  styleUrls: ['./choices.scss', './conditional-section.component.scss'],
  host: { '(click)': 'openPopup($event)' },
})
export class ConditionalSectionComponent extends InlineCard {
  readonly deleteSectionClicked = output<Event>();
  readonly sectionHeaderTextClicked = output();
  readonly openConditionalSectionEditClicked = output();

  protected readonly Number = Number;
  protected readonly type = computed(
    () => this.questionAndAnswer().conditionalAnswerType || Configuration.CHECK_BOX_ANSWER_TYPE,
  );
  protected readonly choices = [
    ['YES', 'Yes'],
    ['NO', 'No'],
  ] as const;

  protected openPopup(tap: Event): void {
    // above the coloured block, it only makes the row the active one
    if (tap.target === tap.currentTarget) return;
    tap.stopPropagation();
    this.openConditionalSectionEditClicked.emit();
  }

  protected showTitle(tap: Event): void {
    tap.stopPropagation();
    this.sectionHeaderTextClicked.emit();
  }
}
