import { Injectable } from '@angular/core';
import { TranslateLoader, type TranslationObject } from '@ngx-translate/core';
import { defer, type Observable } from 'rxjs';

/** Reads the texts of a language from the app's own files. */
@Injectable()
export class TextLoader extends TranslateLoader {
  getTranslation(language: string): Observable<TranslationObject> {
    return defer(async () => (await fetch(`assets/i18n/${language}.json`)).json());
  }
}
