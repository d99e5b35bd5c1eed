import type { Notice } from './Notifications';

/** The channels that a native shell may offer: what each method takes and gives. */
export interface HostMethods {
  'ostrel/secure_screen': { setSecure: [{ secure: boolean }, void] };
  'ostrel/invite': { getInitialLink: [undefined, string | null] };
  'brento/im': {
    startKeepAlive: [undefined, void];
    stopKeepAlive: [undefined, void];
    isBatteryOptimized: [undefined, boolean];
    requestBatteryUnrestricted: [undefined, void];
  };
  'brento/call': {
    playIncomingRing: [undefined, void];
    stopIncomingRing: [undefined, void];
    vibrateIncoming: [undefined, void];
    vibrateStop: [undefined, void];
    dismissCallScreen: [undefined, void];
    /** Makes the device's sound that of a call, in the loudspeaker or at the ear. */
    prepareCommunicationAudio: [{ speaker: boolean }, void];
    bringToFront: [undefined, void];
  };
  /** The host's keystore. */
  'host/secrets': { seal: [{ text: string }, string]; open: [{ sealed: string }, string] };
  /** Whether the device's owner has shown to be there. */
  'host/fingerprint': { check: [{ title: string; text: string; fallback: string }, boolean] };
  'host/badge': { set: [{ count: number }, void] };
  'host/notify': {
    requestPermission: [undefined, boolean];
    show: [Notice, void];
    cancel: [{ id: number; tag: string }, void];
    cancelAll: [undefined, void];
  };
  /** The device's pictures and its videos of up to two hours in one album. Addresses are for the page to fetch. */
  'host/photos': {
    /** Asks the user when need be. True also when they share a part of their pictures. */
    requestAccess: [undefined, boolean];
    /** None when there is no album. */
    count: [undefined, number | null];
    page: [{ page: number; size: number }, HostPhoto[]];
    find: [{ id: string }, HostPhoto | null];
    /** A small JPEG whose longest side is about `side` pixels. */
    thumbnail: [{ id: string; side: number }, string | null];
    /** The original is the picture as it was taken; the other one is what the device shows. */
    file: [{ id: string; isOriginal: boolean }, { url: string; name: string } | null];
  };
  /** The device's contacts, sorted by name. */
  'host/contacts': { requestPermission: [undefined, boolean]; readAll: [undefined, PhoneBookEntry[]] };
  /** Saves into the device's album. A file comes in pieces, as base64 text, before it is saved. The app numbers them. */
  'host/album': {
    requestAccess: [undefined, boolean];
    append: [{ file: number; data: string }, void];
    save: [{ file: number; name: string; type: string; album: string }, void];
    /** Forgets the pieces of a file that is not to be saved. */
    drop: [{ file: number }, void];
  };
  /** What was copied last. */
  'host/clipboard': { readText: [undefined, string] };
  /** Other apps, such as the device's browser. */
  'host/apps': { open: [{ url: string }, void]; canOpen: [{ url: string }, boolean] };
  /** The app itself, and the packages of its newer versions, which the shell keeps in a folder of their own. */
  'host/app': {
    /** The code grows with each version. */
    version: [undefined, { code: number; name: string }];
    packages: [undefined, string[]];
    /** Of the file's content, as 32 small hexadecimal digits; null when there is no such file. */
    md5: [{ name: string }, string | null];
    /** Follows redirects, but never off an encrypted connection; only this device's own server may have none. */
    download: [{ url: string; name: string; connectTimeoutMs: number; receiveTimeoutMs: number }, void];
    rename: [{ from: string; to: string }, void];
    remove: [{ name: string }, void];
    /** Asks the user when need be. */
    requestInstallPermission: [undefined, boolean];
    /** Opens the device's installer. Gives what became of that, for the log. */
    install: [{ name: string }, string];
  };
  'host/position': {
    /** Asks the user for permission when need be. Null when the device can't tell. */
    locate: [{ timeoutMs: number }, Position | PositionRefusal | null];
    /** What the device's own maps know of a point, best first. */
    placemarks: [Position & { locale: string }, Placemark[]];
    /** Where the user gives the app its permissions. */
    openSettings: [undefined, void];
  };
  /** Web pages in views that lie behind the app's own, which is transparent over them. The app numbers them. */
  'host/web_view': {
    open: [{ view: number; url: string; userAgent: string }, void];
    /** In CSS pixels. The touches there are the web page's, unless something of the app covers it. */
    place: [
      { view: number; left: number; top: number; width: number; height: number; isCovered: boolean },
      void,
    ];
    /** Answers a "request"; until then the view waits where it is. */
    decide: [{ view: number; request: number; isAllowed: boolean }, void];
    /** False when there is no page to go back to. */
    goBack: [{ view: number }, boolean];
    reload: [{ view: number }, void];
    close: [{ view: number }, void];
  };
}

interface HostPhoto {
  id: string;
  isVideo: boolean;
  /** The length of a video, and 0 for a picture. */
  seconds: number;
}

export interface PhoneBookEntry {
  name: string;
  /** As they were typed, with blanks, dashes and prefixes. */
  phones: string[];
}

/** In WGS-84, as satellites tell it. */
export interface Position {
  lat: number;
  lng: number;
}

/**
 * "off": the whole device tells nobody. "denied" may be asked again, "blocked" is changed in the settings alone.
 * "insecure": a browser tells no page from plain http.
 */
export type PositionRefusal = 'off' | 'denied' | 'blocked' | 'insecure';

/** A place as the device's own maps describe it; parts that it doesn't know are missing or empty. */
export interface Placemark {
  name?: string;
  thoroughfare?: string;
  subThoroughfare?: string;
  subLocality?: string;
  locality?: string;
  administrativeArea?: string;
}

export interface HostEvents {
  'ostrel/screenshot': unknown;
  'ostrel/invite/events': string;
  /** The payload of a tapped notice. The tap that started the app is told to the first listener. */
  'host/notify/taps': string;
  'host/notify/dismissals': string;
  /** The networks that the device uses now, such as "wifi" and "cellular". */
  'host/networks': string[];
  'host/web_view/events': { view: number } & (
    | { type: 'request'; request: number; url: string }
    | { type: 'started'; url: string }
    | { type: 'finished'; url: string; title: string | null }
  );
}

type Method<C extends keyof HostMethods> = keyof HostMethods[C] & string;
type Signature<C extends keyof HostMethods, M extends Method<C>> = HostMethods[C][M] extends [
  infer Arguments,
  infer Result,
]
  ? { arguments: Arguments; result: Result }
  : never;

export interface HostBridge {
  /** False in a plain browser: every channel is missing then. */
  has(channel: keyof HostMethods | keyof HostEvents): boolean;
  /** Fails when the channel is missing or the shell refuses. */
  invoke<C extends keyof HostMethods, M extends Method<C>>(
    channel: C,
    method: M,
    argument: Signature<C, M>['arguments'],
  ): Promise<Signature<C, M>['result']>;
  listen<C extends keyof HostEvents>(channel: C, listener: (event: HostEvents[C]) => void): () => void;
}
