// The demo keeps its users' views where the launchpad that follows it keeps its own. They go with it, unless others may be
// among them.
import { forgetViews, hasViews } from "../../../../container/clearStorages";
import { readPreference, writePreference } from "../preferences";
import { type AppConfig, demoLaunchpad } from "./appConfig";

export const demoConfig = ({ demoOwnsViews }: AppConfig): AppConfig => ({
  demoMode: true,
  appID: "nuvraDemoMode",
  nuvraURL: demoLaunchpad(),
  nuvraURLIsKorv: false,
  // Those that are there before the first demo await their user's next sign-on.
  demoOwnsViews: demoOwnsViews ?? !hasViews(),
});

/** A bookmark may lead to a company's launchpad meanwhile, and what is arranged there is no demo's. */
export function noteOtherLaunchpad({ demoMode }: AppConfig): void {
  const isOther = !container.isStartPage() && !location.href.startsWith(demoLaunchpad());
  if (demoMode && isOther) writePreference("demoOwnsViews", false);
}

/** For the first configuration that takes the demo's place, before its launchpad opens. */
export function forgetDemo(config: AppConfig, done: () => void): void {
  if (config.demoMode || !isTrue(config.demoOwnsViews)) {
    done();
    return;
  }
  config.demoOwnsViews = false;
  readPreference("demoMode", (isDemo) => {
    // Otherwise another window has been faster, and its user may be at work.
    if (isTrue(isDemo)) forgetViews();
    done();
  });
}

/** Some stores give it back as text. */
const isTrue = (stored: unknown) => String(stored) === "true";
