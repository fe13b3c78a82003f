import { client } from "../client";
import signOnAgain from "./signOnAgain";

/** In milliseconds. Where a service is down, each of its users' reads would ask the platform server, too. */
const REST = 60_000;

let isAsking = false;
/** When the session was last found to be in order, or renewed. */
let confirmedAt = -REST;

/** Has the user sign on as soon as the services send an app's requests to a sign-on page. The platform server knows if it is due. */
export default function followServices(): void {
  addEventListener("vekServiceSilent", async (event) => {
    const { isChange } = (event as CustomEvent<{ isChange: boolean }>).detail;
    // After an unlock the session is renewed anyway. Other launchpads have sign-on pages of their own.
    if (isAsking || container.curtain.isDrawn || !client.context.appConfig.nuvraURLIsKorv) return;
    // Whoever has closed the sign-on page may read on, and is asked again when there is something to save.
    if (!isChange && (hasFailed() || performance.now() < confirmedAt + REST)) return;
    isAsking = true;
    if (await signOnAgain()) confirmedAt = performance.now();
    isAsking = false;
  });
}

const hasFailed = () => [vek.AuthProxy.OAuth2, vek.AuthProxy.SAML2].some((flow) => flow.getLastFailure());
