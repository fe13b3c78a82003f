import { isWindows } from "../../../common/platform";
import type { ScreenData, ScreenEvents } from "../../../dortex-plugin-logon/www/common/modules/screens/types";
import { client } from "../client";
import { demoLaunchpad } from "../configuration/appConfig";
import { lookOfScreens } from "../configuration/registrationContext";
import { writePreference } from "../preferences";
import { coverForLogon, loadStartPage } from "./lockedPage";
import { guardOthersWork } from "./othersWork";

/** Gives every logon screen the company's look. Answers true for a screen that it has submitted in the user's place. */
export function onShowScreen(screenId: string, events: ScreenEvents, screen: ScreenData = {}): boolean {
  const { appConfig, korvConfig } = client.context;
  const submit = (answer: ScreenData) => {
    container.complete(() => events.onsubmit?.(Object.assign(screen, answer)));
    return true;
  };
  screen.custom = lookOfScreens(appConfig);
  if (["SCR_UNLOCK", "SCR_REGISTRATION"].includes(screenId))
    coverForLogon(screen.registrationContext?.multiUserInfo as ScreenData["multiUserInfo"]);
  if (screenId === "SCR_UNLOCK") guardOthersWork(events);
  const isAsked = screenId === "chooseDemoMode" && (container.isStartPage() || isWindows());
  if (screenId === "chooseDemoMode" && !isAsked && !location.href.startsWith(demoLaunchpad())) {
    // What is typed in a company's launchpad must not end up in the demo's vault. The start page knows the company.
    loadStartPage();
    return true;
  }
  // An app without a configuration has nothing to guard.
  if (screenId === "chooseDemoMode") container.curtain.lift();
  if (screenId === "SCR_SET_PASSCODE_OPT_ON" && (appConfig.demoMode || korvConfig.useLocalStorage)) {
    return submit({ passcodeEnabled: false });
  }
  if (screenId === "chooseDemoMode" && String(appConfig.SwitchToProduction) === "true") {
    appConfig.SwitchToProduction = false;
    writePreference("SwitchToProduction", false);
    return submit({ demoMode: false });
  }
  if (screenId === "chooseDemoMode" && !isAsked) return submit({ demoMode: true });
  if (screenId === "enterNuvraConfiguration") screen.previous_nuvra_urls = appConfig.previous_nuvra_urls;
  return false;
}
