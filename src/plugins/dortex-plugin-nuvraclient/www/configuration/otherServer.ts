// What follows when the company has moved the app to a server that doesn't know its registration.
import { client } from "../client";
import askForReset from "../logon/askForReset";
import Question from "../logon/Question";
import { reset } from "../reset";
import { builtInConfig, isConfigComplete } from "./appConfig";
import { namesOtherApp } from "./changes";

const question = new Question("nuvraResetPutOff");

/** Once the vault is open: nobody else may decide, and its user may want to look something up first. */
export function unlessMoved(goOn: () => void): void {
  const builtIn = builtInConfig();
  const { appConfig } = client.context;
  const isMoved = builtIn && !appConfig.demoMode && isConfigComplete(builtIn) && namesOtherApp(builtIn, appConfig);
  if (isMoved) offerReset(goOn, builtIn.deleteClientCertificatesOption);
  else goOn();
}

export function offerReset(goOn: () => void, deleteClientCertificates?: boolean): void {
  if (question.isPutOff) {
    goOn();
    return;
  }
  const putOff = () => {
    question.putOff();
    goOn();
  };
  const start = () => reset({ deleteClientCertificates, keepsViews: true });
  askForReset("configuration_change_app_reset_required", start, putOff);
}
