import { inject, Injectable } from '@angular/core';
import { Observable, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';

@Injectable({ providedIn: 'root' })
export class MessagingService {
  private readonly networkService = inject(NetworkService);

  /** Invites somebody by text message. */
  sendTextMessage(message: string, phoneNumber: string, organisationId: number): Observable<unknown> {
    const url = `${this.networkService.serverUrl}/api/messaging/smsInvite`;
    return this.networkService.post(url, { phoneNumber, message, organisationId }).pipe(timeout(10_000));
  }
}
