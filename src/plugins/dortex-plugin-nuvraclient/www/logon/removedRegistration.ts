// The company's server no longer knows this device. It isn't registered anew unasked: somebody may have removed it on purpose.
import { listen } from "../../../common/notices";
import { client } from "../client";
import askForReset from "./askForReset";
import { giveUpVault } from "./failure";
import Question from "./Question";
import { unlessWorkIsLost } from "./unlessWorkIsLost";

const question = new Question("nuvraRegistrationPutOff");

/** For the launchpad's page, where its user can look up what the reset would delete. */
export function followRegistration(): void {
  listen("onKorvRegistrationRemoved", offerReset);
}

function offerReset(): void {
  if (client.context.appConfig.demoMode || !question.begin()) return;
  const putOff = () => question.putOff();
  const reset = () => {
    putOff();
    unlessWorkIsLost(() => giveUpVault({ keepsViews: true }));
  };
  askForReset("registration_removed", reset, putOff);
}
