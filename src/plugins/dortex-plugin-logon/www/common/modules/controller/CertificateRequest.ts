import type { OnContextIfAny } from "../callbacks";
import type { LogonCore } from "../LogonCore";
import type { ScreenData } from "../screens/types";
import provider from "./provider";
import { sendParameters } from "./providerParameters";
import type { OnFailure } from "./types";

/** The provider answers each request once. What its user corrects after a failure goes to the next one. */
export default class CertificateRequest {
  /** Replaces the stored certificate. */
  renews = false;
  private isOpen = false;

  constructor(
    private readonly core: LogonCore,
    private readonly succeeded: OnContextIfAny,
    private readonly failed: OnFailure,
  ) {}

  send(): void {
    this.isOpen = true;
    const ended = () => {
      this.isOpen = false;
      provider.forgetEntries();
    };
    this.core.getCertificateFromProvider(
      (...result) => {
        ended();
        this.succeeded(...result);
      },
      (failure) => {
        ended();
        this.failed(failure);
      },
      this.renews,
    );
  }

  /** For the provider's screen, which stays on show after a failure. */
  submit(entries: ScreenData, refused: OnFailure): void {
    if (this.isOpen) {
      sendParameters(entries, refused);
      return;
    }
    provider.keepEntries(entries);
    this.send();
  }
}
