import type { ScreenData, ScreenEvents } from "../screens/types";

/** The certificate provider in use, and how far the talk with it has come. */
class Provider {
  #id?: string | null;
  #isSettled = false;
  #screenEvents?: ScreenEvents;
  /** What the provider last wanted to know. */
  #question?: string;
  #entries?: ScreenData;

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

  /** For the same question, in case it comes again. */
  keepEntries(entries: ScreenData): void {
    this.#entries = entries;
  }

  forgetEntries(): void {
    this.#entries = undefined;
  }

  /** What its user has entered already in answer to that question. */
  takeEntriesFor(question: string): ScreenData | undefined {
    const entries = question === this.#question ? this.#entries : undefined;
    this.#question = question;
    this.forgetEntries();
    return entries;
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
