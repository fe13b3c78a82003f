/** OVERFLOW: the recording has reached its maximum length. */
export const STATE = { IDLE: 1, RUN: 2, PAUSE: 3, OVERFLOW: 4 } as const;
export const SCREEN = { RECORD: 1, PLAY: 2 } as const;
/** TWO_TIMER shows the remaining time too. */
export const SCREEN_MODE = { DEFAULT: 1, TWO_TIMER: 2 } as const;

export type State = (typeof STATE)[keyof typeof STATE];

export interface ScreenOptions {
  screen: (typeof SCREEN)[keyof typeof SCREEN];
  screenMode: (typeof SCREEN_MODE)[keyof typeof SCREEN_MODE];
  state: State;
}

/** In milliseconds. */
export interface ScreenProperties {
  time?: number;
  /** The length of what is played, or the maximum of what is recorded. */
  duration?: number;
  fileNameAndTime?: string;
}

export interface ScreenListeners {
  action?(): void;
  seek?(position: number): void;
  save?(): void;
  cancel?(): void;
}
