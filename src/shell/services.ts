/**
 * What the native shell offers, service by service, as function signatures. `shell.ask` and `tell` take their types
 * from here; an action without a response returns void.
 */
export interface ShellServices {
  /** The shell's own service: VPN, network, log, native modules, navigation, sharing. */
  VPNPlugins: {
    /** "index" while the bare map home is shown */
    forbidden(page: 'index' | ''): void
    writeError(address: string, request: string, answer: string): void
    /** "type,mobile,wifi"; type "1" is Wi-Fi */
    network(): string
    /** "true" while the services can be reached */
    serverStatus(): string
    connectVPNUsernameAndPassword(user: string, password: string): void
    /** "true" or "false", a comma, a message */
    getMessage(): string
    closeVPN(): void
    setToken(
      token: string,
      userName: string,
      userId: string,
      companyName: string,
      loginName: string,
      ip: string | null,
    ): void
    /** The shell takes over with its UAV home. */
    smartPoiltIndex(token: string, userName: string, userId: string): void
    /** Two device codes, separated by a comma */
    getSignatures(): string
    showZb(): void
    YQYB(): void
    showDl(area: string, userName: string, loginName: string): void
    SZCL(token: string): void
    WXDSB(token: string): void
    WRJCZ(token: string): void
    startPoilt(...task: NativePatrol): void
    OfflineUpload(): void
    offLineHidden(): void
    offLineDefect(): void
    navitionNative(
      voltage: string,
      line: string,
      tower: string,
      lat: number | string,
      lng: number | string,
    ): void
    /** Takes what `saveImageDataToLibrary` returned. */
    shareWeChat(picture: string): void
    /** Responds once the camera may be used. */
    requestCremar(): void
  }
  /** The shell's store of patrols recorded without a connection. Its lists are JSON texts: {"data": [...]}. */
  OfflinePlugin: {
    saveLineAndTower(): void
    offLineDataSave(): void
    hiddenUpload(): void
    defectUpload(): void
    /** Patrols that are not yet uploaded; `recodeListDown` those that are. Pages count from 0. */
    recodeList(page: number, start: string, end: string): string
    recodeListDown(page: number, start: string, end: string): string
    photoList(records: string[], start: string, end: string): string
    photoListDown(records: string[], start: string, end: string): string
    updataRecodeStatus(sent: '1', record: string): void
    updataImgStatus(sent: '1', photos: string[]): void
  }
  ShowActivityPlugin: {
    /** Starts native positioning. We count on its forgetting the last position. */
    dingwei(): void
    /** Responds only once a position is known. */
    getAddress(): { address: string; lat: number; lon: number }
  }
  Canvas2ImagePlugin: {
    /** A JPEG as bare Base64 text, into the phone's gallery */
    saveImageDataToLibrary(picture: string): string
  }
}

/** Plan, task, line, line name, tower name, tower, `glwlgt`, voltage name, plan type, latitude, longitude. */
export type NativePatrol = [
  planId: string,
  taskId: string,
  lineId: string,
  lineName: string,
  towerName: string,
  towerId: string,
  glwlgt: string,
  voltageName: string,
  planType: string,
  lat: string,
  lng: string,
]

/** A database: its file, where that lies, and whose engine opens it */
export interface DatabaseFile {
  name: string
  location: 'default'
  provider: 'system'
}

export type SqlValue = string | number | null
/** A statement that runs once, or once for each row of values that it binds */
export type Statement = [sql: string, rows?: SqlValue[][]]

/** Where a picture comes from */
export type PictureSource = 'camera' | 'album'

/** What every phone shell has: camera, files, database, protected storage, version, events. */
export interface Device {
  /** Resolves with the address of a local file; rejects if the user cancels. */
  takePicture(source: PictureSource, quality: number): Promise<string>
  readFile(address: string): Promise<{ name: string; bytes: Blob }>
  /** Downloads a URL into the app's external folder under this name. Resolves with the file's address. */
  download(address: string, name: string): Promise<string>
  /** Resolves with the address of this file in the app's external folder, or with an empty string. */
  findFile(name: string): Promise<string>
  openFile(address: string, type: string): Promise<void>
  /**
   * Runs statements on one of the phone's SQLite databases, all in one transaction: either every one takes effect or
   * none. Transactions follow each other in the order in which they were asked for.
   */
  transaction(database: DatabaseFile, statements: Statement[]): Promise<void>
  installedVersion(): Promise<{ number: string; code: number }>
  exitApp(): Promise<void>
  /** The platform's protected credential storage */
  secret: {
    get(key: string): Promise<string>
    set(key: string, value: string): Promise<void>
    remove(key: string): Promise<void>
  }
  /** `ready` fires at once if the shell is ready already. Returns a function that removes the listener. */
  on(event: ShellEvent, handler: () => void): () => void
}

export type ShellEvent = 'ready' | 'back' | 'online' | 'offline'

export interface Shell extends Device {
  ask<S extends keyof ShellServices, A extends Action<S>>(
    ...call: Call<S, A>
  ): Promise<Answer<ShellServices[S][A]>>
}

export type Action<S extends keyof ShellServices> = keyof ShellServices[S] & string
export type Call<S extends keyof ShellServices, A extends Action<S>> = [
  service: S,
  action: A,
  ...args: Arguments<ShellServices[S][A]>,
]

type Arguments<F> = F extends (...args: infer P) => unknown ? P : never
type Answer<F> = F extends (...args: never[]) => infer R ? R : never
