// What follows when the company has moved the app to a server that doesn't know its registration.
import { client, text } from "../client";
import { reset } from "../reset";
import { builtInConfig, isConfigComplete } from "./appConfig";
import { namesOtherApp } from "./changes";

/** In the session storage, since the launchpad's page logs on again. */
const PUT_OFF = "nuvraResetPutOff";

/** Once the vault is open: nobody else may decide, and its user may want to look something up first. */
export function unlessMoved(goOn: () => void): void {
  const builtIn = builtInConfig();
  const { appConfig } = client.context;
  const isMoved = builtIn && !appConfig.demoMode && isConfigComplete(builtIn) && namesOtherApp(builtIn, appConfig);
  if (isMoved) offerReset(goOn, builtIn.deleteClientCertificatesOption);
  else goOn();
}

/** Who puts it off is asked again at the next start. */
export function offerReset(goOn: () => void, deleteClientCertificates?: boolean): void {
  if (!container.isStartPage() && sessionStorage.getItem(PUT_OFF)) {
    goOn();
    return;
  }
  const answered = (button: number) => {
    if (button === 1) return reset({ deleteClientCertificates, keepsViews: true });
    sessionStorage.setItem(PUT_OFF, "true");
    goOn();
  };
  const [message, title] = ["", "_title"].map((end) => text(`configuration_change_app_reset_required${end}`));
  container.dialogs.confirm(message, answered, title, [text("clear_all_app_settings"), text("later")]);
}
