import '@angular/compiler';
import { provideZonelessChangeDetection } from '@angular/core';
import { getTestBed } from '@angular/core/testing';
import { BrowserTestingModule, platformBrowserTesting } from '@angular/platform-browser/testing';
import { NgModule } from '@angular/core';
import { beforeEach, vi } from 'vitest';

@NgModule({ providers: [provideZonelessChangeDetection()] })
class ZonelessTestModule {}

getTestBed().initTestEnvironment([BrowserTestingModule, ZonelessTestModule], platformBrowserTesting());
beforeEach(() => getTestBed().resetTestingModule());

// long work takes breaks, which on a busy machine would last longer than a test waits
vi.mock('./app/services/breather', () => ({ breather: () => async () => undefined }));
