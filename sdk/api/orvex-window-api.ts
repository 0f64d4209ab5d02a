import { MatSnackBar } from '@angular/material/snack-bar';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { BehaviorSubject, Observable } from 'rxjs';
import { EngineEvent, EngineEventName } from '../engine-bridge/engine-event';

const MESSAGE_TIME = 6000; // ms

/** What the native app can tell the viewer, by name. */
interface NativeMessages {
  'native.errorMessage': string;
  'native.setAppVersion': { appVersion: string };
  /** `queryItems` is a record as JSON. */
  'native.redirect': { url: string; queryItems: string };
  'native.reload': { url: string };
  'native.offlineModelIDs': { modelIds: string[] };
}

/** Takes messages of the native app that holds the page. There is one app, so what it says holds for all. */
export class OrvexWindowAPI {
  static store: Store | null = null;
  static snackBar: MatSnackBar | null = null;
  static router: Router | null = null;
  static appVersion = '';
  private static readonly offlineModelIDs = new BehaviorSubject<string[]>([]);

  static setStore(store: Store): void {
    OrvexWindowAPI.store = store;
  }
  static setSnackBar(snackBar: MatSnackBar): void {
    OrvexWindowAPI.snackBar = snackBar;
  }
  static setRouter(router: Router): void {
    OrvexWindowAPI.router = router;
  }

  /** The models that the app holds, and every later list of them. */
  static getOfflineModelIDs(): Observable<string[]> {
    return OrvexWindowAPI.offlineModelIDs;
  }
  static setOfflineModelIDs(modelIds: string[]): void {
    OrvexWindowAPI.offlineModelIDs.next(modelIds);
  }
  static getOfflineModelIDList(): string[] {
    return OrvexWindowAPI.offlineModelIDs.value;
  }

  static debug(text: string): void {
    if (typeof Orvex !== 'undefined' && Orvex.events) {
      OrvexWindowAPI.fire(EngineEvent.NativeDebugMessage, text);
    }
  }
  static fire(name: EngineEventName, payload?: unknown): void {
    Orvex.events.fire(name, payload);
  }

  on(name: EngineEventName, handler: (payload: unknown) => void): void {
    Orvex.events.on(name, handler);
  }

  /** Fails before anything has changed when the message makes no sense, or there is nobody to carry it out. */
  send<T extends keyof NativeMessages>(name: T, data: NativeMessages[T]): void;
  send(name: string, data: any): void {
    switch (name) {
      case 'native.errorMessage': {
        const { snackBar } = OrvexWindowAPI;
        if (!snackBar) throw new Error('Nothing can show messages yet');
        snackBar.open(data, 'OK', { duration: MESSAGE_TIME, verticalPosition: 'top' });
        return;
      }
      case 'native.setAppVersion':
        OrvexWindowAPI.appVersion = data.appVersion;
        return;
      case 'native.redirect': {
        const queryParams = JSON.parse(data.queryItems);
        if (!OrvexWindowAPI.router) throw new Error('Nothing can lead elsewhere yet');
        void OrvexWindowAPI.router.navigate([data.url], { queryParams });
        return;
      }
      case 'native.reload':
        location.href = data.url;
        return;
      case 'native.offlineModelIDs':
        OrvexWindowAPI.setOfflineModelIDs(data.modelIds);
        return;
      default:
        OrvexWindowAPI.debug(`unprocessed OrvexWindowAPI send ${name}`);
    }
  }
}
