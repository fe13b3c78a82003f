import sentChanges from "../../sentChanges";
import failures from "./failures";
import loneRequests from "./loneRequests";
import type { HeaderMap } from "./records";

interface Request {
  method?: string;
  url: string;
  body?: string;
}

/**
 * For an answer that isn't the service's own. Once a session has ended, a sign-on page stands in for the service, or the
 * browser refuses to go to that page, and nobody answers. Whoever can have the user sign on within the page listens.
 */
export default function tellSilence({ method = "GET", url, body }: Request, status: number, headers?: HeaderMap): void {
  if (status && !failures.isWithoutSession({ statusCode: status, headers })) return;
  // A save may have to read first.
  const isChange = loneRequests.isChange(method, url) || /^--changeset_/m.test(body ?? "") || sentChanges.areUnderWay();
  globalThis.dispatchEvent(new CustomEvent("vekServiceSilent", { detail: { isChange } }));
}
