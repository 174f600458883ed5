import { DatePipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { RowIconComponent } from '../ui/row-icon.component';
import { type Bulletin, BulletinStatuses } from './bulletin';
import { CorrespondentComponent } from './correspondent.component';
import { recipientOf, senderOf } from './messages';

/** A message in the list: from or to whom, when, and how it begins. */
@Component({
  selector: 'app-message-item',
  imports: [CorrespondentComponent, DatePipe, RowIconComponent],
  template: `
    <button type="button" [class.unread]="isUnread()" (click)="itemClicked.emit(bulletin())">
      <app-correspondent [bulletin]="bulletin()" />
      <span class="text">
        @if (name() || links().length) {
          <strong>
            {{ name() }}
            @for (link of links(); track link) {
              <row-icon [name]="link" />
            }
          </strong>
        }
        <small>{{ bulletin().whenCreated | date: 'd MMM y, h:mm a' }}</small>
        <span class="message">{{ bulletin().message }}</span>
      </span>
      @if (isUnread()) {
        <span class="end" role="img" aria-label="Unread"><row-icon name="mark_email_unread" /></span>
      } @else {
        <row-icon class="end" name="arrow_forward" />
      }
    </button>
  `,
  styleUrl: './message-row.scss',
  styles: `
    strong row-icon {
      margin-inline-start: 4px;
      color: var(--app-answered);
      font-size: 1.125rem;
      vertical-align: -0.2em;
    }
    .message {
      color: color-mix(in srgb, var(--ion-text-color) 80%, var(--app-surface));
    }
    .unread {
      .message {
        color: inherit;
        font-weight: 600;
      }
      .end {
        color: var(--app-answered);
      }
    }
  `,
})
export class MessageItemComponent {
  readonly bulletin = input.required<Bulletin>();
  readonly itemClicked = output<Bulletin>();

  protected readonly isUnread = computed(() => this.bulletin().status !== BulletinStatuses.READ);
  protected readonly name = computed(() =>
    this.bulletin().sentByLoggedInUser ? recipientOf(this.bulletin()) : senderOf(this.bulletin()),
  );
  /** Icons of what came with it. */
  protected readonly links = computed(() => {
    const { opensFormId, opensResourceId, opensURL, sentByLoggedInUser } = this.bulletin();
    if (sentByLoggedInUser) return [];
    return [
      ...(opensURL ? ['link'] : []),
      ...(opensFormId ? ['list_alt'] : []),
      ...(opensResourceId ? ['library_books'] : []),
    ];
  });
}
