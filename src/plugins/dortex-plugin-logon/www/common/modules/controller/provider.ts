import type { ScreenEvents } from "../screens/types";

/** The certificate provider in use, and how far the talk with it has come. */
class Provider {
  #id?: string | null;
  #isSettled = false;
  #screenEvents?: ScreenEvents;

  get id(): string | null | undefined {
    return this.#id;
  }

  /** The core holds a certificate, or the user has turned the provider's request down: it is not asked again. */
  get isSettled(): boolean {
    return this.#isSettled;
  }

  /** For the provider's screen, should the native side ask for it. Absent until somebody has wanted a certificate. */
  get screenEvents(): ScreenEvents | undefined {
    return this.#screenEvents;
  }

  choose(id: string | null | undefined): void {
    this.#id = id;
  }

  answerScreenWith(events: ScreenEvents): void {
    this.#screenEvents = events;
  }

  settle(): void {
    this.#isSettled = true;
  }

  askAgain(): void {
    this.#isSettled = false;
  }

  /** The core tells at its start whether it holds a certificate. */
  noteCertificate(isSet: boolean): void {
    this.#isSettled = isSet;
  }
}

export default new Provider();
