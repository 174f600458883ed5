// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { holdState } from '../../testing/stand-ins';
import { BrowserService } from './browser-service';

let state: { networkStatus: boolean };

beforeEach(() => {
  state = { networkStatus: true };
  holdState(state);
  vi.spyOn(window, 'open').mockReturnValue(null);
});

it.each(['https://support.example', 'mailto:help@support.example', 'tel:+6491234567'])('opens %s', url => {
  const browser = TestBed.inject(BrowserService);
  browser.openUrl(url);
  expect(window.open).toHaveBeenCalledExactlyOnceWith(url, '_system', 'noopener');
  state.networkStatus = false;
  browser.openUrl(url);
  expect(window.open).toHaveBeenCalledOnce();
});

it.each(['', 'javascript:alert(1)', 'intent://pay#Intent;end', 'file:///etc/hosts', '/uploads/a.pdf'])(
  'leaves "%s" closed',
  url => {
    const browser = TestBed.inject(BrowserService);
    browser.openUrl(url);
    expect(() => browser.open(url)).toThrow();
    expect(window.open).not.toHaveBeenCalled();
  },
);
