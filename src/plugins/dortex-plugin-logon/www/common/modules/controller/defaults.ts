import type { PasscodePolicy } from "../../../../../../container/logon/policy";
import type { ProvidedContext } from "./types";

/** What the app has provided for the registration and the vault. */
class Defaults {
  #context?: ProvidedContext;
  #passcodePolicy?: PasscodePolicy;

  /** The app's own record, never a copy, until an unlock brings the saved one. */
  get context(): ProvidedContext | undefined {
    return this.#context;
  }

  /** For a vault without a server. */
  get passcodePolicy(): PasscodePolicy | undefined {
    return this.#passcodePolicy;
  }

  /** What is left out stays as it was. */
  provide(context: ProvidedContext | null | undefined, passcodePolicy?: PasscodePolicy | null): void {
    if (context) this.#context = context;
    if (passcodePolicy) this.#passcodePolicy = passcodePolicy;
  }

  /** Goes on with the context that was saved at the registration, which may be older than the device's second user. */
  adoptSaved(saved: ProvidedContext): void {
    if (this.#context?.multiUser) saved.multiUser = true;
    // The company may have moved its sign-on since.
    const { auth, refreshSAMLSessionOnResume, refreshOAUTHSessionOnResume } = this.#context ?? {};
    const current = { auth, refreshSAMLSessionOnResume, refreshOAUTHSessionOnResume };
    for (const [key, value] of Object.entries(current)) if (value !== undefined) Object.assign(saved, { [key]: value });
    this.#context = saved;
  }
}

export default new Defaults();
