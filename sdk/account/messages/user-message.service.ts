/*
 * Fetches messages for the user and posts back which were seen. Replies that aren't due are kept
 * in the session as one list, with one entry at most for each type, and later calls for that type
 * are answered from it without a request. A due message isn't kept, so it is asked for anew.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map, Observable, of, tap } from 'rxjs';
import { SessionStorageKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import { UserMessageType } from '../records/account-records';
import { readUserMessage, UserMessage } from './user-message';

/** Asks what the user has to be told. Until the tab closes, it remembers what isn't due. */
@Injectable({ providedIn: 'root' })
export class UserMessageService {
  private readonly http = inject(HttpClient);
  private readonly storageService = inject(StorageService);

  getUserMessage(type: UserMessageType, mode = '', useCache = true): Observable<UserMessage> {
    // The lookup goes by type alone, so an answer got with one mode also serves the others. With
    // useCache false only the reading is skipped: the reply may still be stored.
    const cached = useCache && this.getCachedMessage(type);
    if (cached) return of(cached);
    const address = `/ws/user/message?version=2&type=${encodeURIComponent(type)}&mode=${encodeURIComponent(mode)}`;
    return this.http.get<object>(address).pipe(
      map((reply) => readUserMessage(type, reply)),
      tap((message) => {
        if (!message.showUserAlert) this.addCachedMessage(message);
      }),
    );
  }
  /**
   * Leaves the stored list as it is.
   */
  setUserMessageViewed(messageSeenId: unknown): Observable<unknown> {
    return this.http.post('/ws/user/message', { version: 2, message_seen_id: messageSeenId });
  }
  sendMessage(message: object): Observable<unknown> {
    return this.http.post('/ws/user/message', message);
  }

  getCachedMessage(type: UserMessageType): UserMessage | undefined {
    return this.getCachedMessages().find(({ messageType }) => messageType === type);
  }
  getCachedMessages(): UserMessage[] {
    // With nothing stored this is an empty list, so it can be searched and spread at once.
    return this.storageService.getSessionItem(SessionStorageKey.UserMessagesSeen) ?? [];
  }
  addCachedMessage(message: UserMessage): void {
    // The first entry of a type stays, even if a newer reply comes in.
    if (this.getCachedMessage(message.messageType)) return;
    const messages = [...this.getCachedMessages(), message];
    this.storageService.setSessionItem(SessionStorageKey.UserMessagesSeen, messages);
  }
}
