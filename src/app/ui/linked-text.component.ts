import { Component, computed, inject, input } from '@angular/core';
import { BrowserService } from '../services/browser-service';

const ADDRESS = /\b(?:(?:https?|ftp):\/\/|www\.)[^\s<>"]*[^\s<>".,;:!?)]|[\w.-]+@[a-z_-]+(?:\.[a-z]{2,6})+/gi;

/** A plain text whose web and mail addresses open outside the app. */
@Component({
  selector: 'app-linked-text',
  template: `
    @for (part of parts(); track $index) {
      @if (part.url) {
        <a [href]="part.url" (click)="open($event, part.url)">{{ part.text }}</a>
      } @else {
        {{ part.text }}
      }
    }
  `,
  styles: `
    :host {
      display: block;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
  `,
})
export class LinkedTextComponent {
  private readonly browserService = inject(BrowserService);

  readonly text = input('');

  protected readonly parts = computed(() => {
    const text = this.text();
    const parts: { text: string; url?: string }[] = [];
    let end = 0;
    for (const { 0: address, index } of text.matchAll(ADDRESS)) {
      parts.push({ text: text.slice(end, index) }, { text: address, url: urlOf(address) });
      end = index + address.length;
    }
    return [...parts, { text: text.slice(end) }];
  });

  protected open(tap: Event, url: string): void {
    tap.preventDefault();
    this.browserService.openUrl(url);
  }
}

function urlOf(address: string): string {
  if (address.includes('://')) return address;
  return address.toLowerCase().startsWith('www.') ? `http://${address}` : `mailto:${address}`;
}
