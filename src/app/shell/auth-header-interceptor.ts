import { HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { catchError, from, map, of, switchMap, take } from 'rxjs';
import { IdentityService } from '../services/identity-service';
import { NetworkService } from '../services/network-service';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { AppVersion } from '../services/app-version';

/** Tells the organisation's server who is calling. Nobody else hears it: other addresses get the request as it is. */
export const authHeaderInterceptor: HttpInterceptorFn = (request, next) => {
  const identity = inject(IdentityService);
  const [address] = request.url.split('?');
  if (
    !inject(NetworkService).isOrganisationServer(address) ||
    address.includes(inject(APP_ENVIRONMENT).catalogueHostWord)
  ) {
    return next(request);
  }

  const store = inject(AppStore);
  const appVersion = inject(AppVersion).number();
  const text = (value: string | number | null | undefined) => String(value || '');
  const nobody = {
    token: 'registration',
    uid: 'registration',
    organisationId: 'registration',
    organisationGroupId: 'registration',
    appVersion,
  };
  // an old token is renewed over the network: without it, the server cannot be reached either
  const tokenFrom = (answer: Promise<string | null>, refusal?: HttpErrorResponse) =>
    from(answer).pipe(
      catchError(error => {
        const isCutOff = error.code === 'auth/network-request-failed';
        throw isCutOff ? new HttpErrorResponse({ error, url: request.url }) : (refusal ?? error);
      }),
    );
  return identity.user$.pipe(
    take(1),
    // without the identity service nobody is signed in there
    catchError(() => of(null)),
    switchMap(user => {
      if (!user) return of(nobody);
      return tokenFrom(identity.idToken()).pipe(
        map(token => {
          const { organisationState, userState } = store.getState();
          return (
            token && {
              token,
              uid: user.uid,
              organisationId: text(userState.user?.organisationId),
              organisationGroupId: text(organisationState?.organisationGroupId),
              ianaTimezone: text(organisationState?.ianaTimezone),
              appVersion,
            }
          );
        }),
      );
    }),
    switchMap(headers => {
      if (!headers) return next(request);
      return next(request.clone({ setHeaders: headers })).pipe(
        catchError(refusal => {
          if (refusal.status !== 401 || headers === nobody) throw refusal;
          // on a device whose clock was put back, an old token passes for a valid one
          return tokenFrom(identity.renewIdToken(headers.token), refusal).pipe(
            switchMap(token => {
              if (!token) throw refusal;
              return next(request.clone({ setHeaders: { ...headers, token } }));
            }),
          );
        }),
      );
    }),
  );
};
