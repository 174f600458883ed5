import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import type { Resource } from '../library/resource';
import type { Attachment } from '../services/attachment';
import { BrowserService } from '../services/browser-service';
import { PopUpService } from '../services/pop-up-service';
import { holdState } from '../../testing/stand-ins';
import { AttachmentUtil } from './attachment-util';
import { PictureModals } from './picture-modals';

const MB = 1024 * 1024;

function create(state: object, showAlert = vi.fn()): AttachmentUtil {
  TestBed.configureTestingModule({
    providers: [
      { provide: PopUpService, useValue: { showAlert } },
      { provide: BrowserService, useValue: {} },
      { provide: PictureModals, useValue: {} },
    ],
  });
  holdState(state);
  return TestBed.inject(AttachmentUtil);
}

it.each([
  [null, 2, ''],
  [0, 2, '0 Bytes'],
  [500, 2, '500 Bytes'],
  [1536, 2, '1.5 KB'],
  [1536, 0, '2 KB'],
  [MB, 2, '1 MB'],
])('writes %s bytes with %i decimals as "%s"', (bytes, decimals, text) => {
  expect(AttachmentUtil.formatBytes(bytes, decimals)).toBe(text);
});

it.each([
  ['cellular', 6 * MB, true],
  ['cellular', 5 * MB, false],
  ['cellular', null, false],
  ['wifi', 40 * MB, false],
])('on %s, asks before %s bytes are loaded: %s', async (networkConnectionType, size, asks) => {
  const showAlert = vi.fn(({ buttons }) => buttons[0].handler());
  const mayLoad = await create({ networkConnectionType }, showAlert).showFileSizeWarningIfNeeded({
    size,
  } as Attachment);
  expect(mayLoad).toBe(!asks);
  expect(showAlert).toHaveBeenCalledTimes(asks ? 1 : 0);
  if (asks) expect(showAlert.mock.calls[0][0].message).toContain('The file is 6MB');
});

it('finds the folders above a resource, even when two of them hold each other', () => {
  const resource = (resourceId: number, name: string, parentFolderId: number | null) =>
    ({ resourceId, name, parentFolderId }) as Resource;
  const resourceList = [resource(1, 'A', null), resource(2, 'B', 1), resource(3, 'C', 4), resource(4, 'D', 3)];
  const util = create({ resourceState: { resourceList } });
  const path = (parentFolderId: number) =>
    util.buildBreadcrumbs(resource(9, 'Permit', parentFolderId)).map(({ name }) => name);
  expect(path(2)).toEqual(['All', 'A', 'B']);
  expect(path(3)).toEqual(['All', 'D', 'C']);
});
