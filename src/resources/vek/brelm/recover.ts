import build from "vek/ui/loader/build";
import Container from "./Container";
import offerReload, { type Reason } from "./offerReload";

type Outcome = "AGAIN" | Reason | undefined;

let attempt: Promise<Outcome> | undefined;

/**
 * For a file of the launchpad that doesn't come: finds out whether it is the connection, and else asks the user for what
 * helps. "AGAIN" says that it will come now; for another reason, the page has to be loaded anew. What fails meanwhile does so
 * for the same reason.
 * @param visit That of the app, if its user hasn't asked for another try.
 */
export default function recover(url: string, visit?: object): Promise<Outcome> {
  attempt ??= findOut(url, visit).finally(() => {
    attempt = undefined;
  });
  return attempt;
}

async function findOut(url: string, visit?: object): Promise<Outcome> {
  if (await build.isReplaced()) {
    offerReload("UPDATED", visit);
    return "UPDATED";
  }
  if (!(await isSignedOut(url))) return undefined;
  return (await Container.signOnAgain()) ? "AGAIN" : "SIGNED_OUT";
}

/** A server that no longer knows its user refuses the file, leads elsewhere, or answers with its sign-on page. */
async function isSignedOut(url: string): Promise<boolean> {
  try {
    const { type, status, headers } = await fetch(url, { cache: "no-store", redirect: "manual" });
    const isPage = headers.get("content-type")?.startsWith("text/html");
    return type === "opaqueredirect" || status === 401 || (status === 200 && Boolean(isPage));
  } catch {
    return false;
  }
}
