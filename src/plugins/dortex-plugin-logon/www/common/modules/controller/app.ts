import type { AppDelegate, StartContext } from "./types";

/** The app that has started the logon. The logon can start again on its behalf, for a further user of the device. */
class App {
  #delegate?: AppDelegate | null;
  #startContext?: StartContext;
  #isAddingUser = false;

  get delegate(): AppDelegate | null | undefined {
    return this.#delegate;
  }

  /** That of the last start which had one. */
  get startContext(): StartContext | undefined {
    return this.#startContext;
  }

  get isAddingUser(): boolean {
    return this.#isAddingUser;
  }

  reportTo(delegate: AppDelegate | null | undefined): void {
    this.#delegate = delegate;
  }

  /** What a start leaves out stays as it was at the one before. */
  noteStart(context: StartContext | null | undefined, delegate: AppDelegate | null | undefined): void {
    if (context) this.#startContext = context;
    if (delegate) this.#delegate = delegate;
  }

  beginAddingUser(): void {
    this.#isAddingUser = true;
  }

  /** However it has ended. Answers whether it was the logon of a further user. */
  endLogon(): boolean {
    const wasAddingUser = this.#isAddingUser;
    this.#isAddingUser = false;
    return wasAddingUser;
  }
}

export default new App();
