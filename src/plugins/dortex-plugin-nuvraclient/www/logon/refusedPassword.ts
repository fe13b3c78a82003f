// The company password has changed: until its user enters the new one, the server refuses all that the client asks.
import { ignore } from "../../../common/callbacks";
import { listen } from "../../../common/notices";
import { client } from "../client";
import { isLocalPage } from "../platform";
import { loadStartPage } from "./lockedPage";
import Question from "./Question";
import shareSession from "./shareSession";

const question = new Question("nuvraPasswordPutOff");

const registration = () => client.context.korvRegContext?.registrationContext;

/** For a start, once it has asked the server for its settings. */
export function unlessPasswordRefused(goOn: () => void): void {
  // The logon's cookies come with the next start.
  if (isLocalPage() && vek.Settings.areCredentialsRefused() && registration()?.user) ask(loadStartPage, goOn);
  else goOn();
}

/** For the launchpad's page, which stays with its unsaved work. */
export function followPassword(): void {
  listen("onKorvPasswordRefused", onRefused);
  listen("onKorvPasswordChanged", onChanged);
}

function onRefused(): void {
  if (registration()?.user && question.begin()) ask(ignore, ignore);
}

/** The servers may have ended the sessions of before. */
function onChanged(): void {
  question.reopen();
  shareSession();
}

function ask(changed: () => void, goOnWithout: () => void): void {
  const succeed = () => {
    question.end();
    changed();
  };
  vek.Logon.changePassword(succeed, (failure: unknown) => {
    // The settings offer it too.
    if (Object(failure).errorKey === "ERR_USER_CANCELLED") question.putOff();
    else question.end();
    goOnWithout();
  });
}
