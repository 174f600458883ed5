import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { holdState } from '../../testing/stand-ins';
import { FormIconPngToSvgPipe, LightAndDarkIconPipe } from './form-icon.pipe';

it.each([
  ['assets/icon/type_task@3x_dark.png', 'assets/icon/form_icons/fact_check.svg'],
  ['../assets/icon/type_cooking.png', '../assets/icon/form_icons/skillet.svg'],
  ['assets/icon/form_icons/eco.svg', 'assets/icon/form_icons/eco.svg'],
  ['assets/icon/type_xyz.png', 'assets/icon/type_xyz'],
])('%s is drawn as %s', (picture, drawing) => {
  expect(new FormIconPngToSvgPipe().transform(picture)).toBe(drawing);
});

it('names the picture that stands out in the theme', () => {
  const state = { themeMode: 'light' };
  holdState(state);
  const pipe = TestBed.runInInjectionContext(() => new LightAndDarkIconPipe());
  expect([pipe.transform('a.png'), pipe.transform('a_dark.png')]).toEqual(['a_dark.png', 'a_dark.png']);
  state.themeMode = 'dark';
  expect([pipe.transform('a.png'), pipe.transform('a_dark.png')]).toEqual(['a.png', 'a.png']);
  expect(pipe.transform('a.png', true)).toBe('a_dark.png');
});
