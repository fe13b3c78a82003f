import { haveSameOrigin, isOwnPage, isWebAddress } from "../addresses";
import { askLocalServer } from "../http/relay";
import { element, handToSystem } from "../ui/element";
import { isViewable } from "./isViewable.js";
import { type FormFields, type PageReport, runScript, watchPage } from "./watchPage";

/** Where the local server sends a frame in place of redirecting it to another origin. */
const LEAVING_PATH = "/local/leave";

/** An agent's first message may come after its frame's load event. */
const AGENT_DELAY = 1000;

const DOWNLOAD_INTERVAL = 500;

/** All that a sign-on page needs, but never the navigation of the top window, where it could pose as the app. */
const SANDBOX = "allow-downloads allow-forms allow-modals allow-popups allow-same-origin allow-scripts";

let frameCount = 0;

/**
 * By way of another name of the local server, so that the browser marks the request as another site's: a foreign server
 * has chosen the address.
 */
function byRedirect(url: string): string {
  const elsewhere = new URL("/local/follow", location.href);
  elsewhere.hostname = location.hostname === "localhost" ? "127.0.0.1" : "localhost";
  elsewhere.searchParams.set("to", url);
  return elsewhere.href;
}

/** Whether it is one of the app's own pages, and no other file. */
export const isScreen = (url: string): boolean => isWebAddress(url) && isOwnPage(url) && url.includes(".html");

const isForeign = (url: string) => isWebAddress(url) && !haveSameOrigin(url, location.href);

/** For a file that the page has made itself, of which no server can tell. Answers whether it was saved. */
async function saveUnlessViewable(url: string): Promise<boolean> {
  const [answer] = await Promise.allSettled([fetch(url).then((response) => response.blob())]);
  if (answer.status === "rejected" || isViewable(answer.value.type)) return false;
  handToSystem(new File([answer.value], "document", { type: answer.value.type }));
  return true;
}

/**
 * A frame whose pages can be watched and scripted, whatever their origin. Pages of other origins come through a mirror
 * of the local server, which has an origin of its own: they can reach neither the app nor its data.
 */
export class PageFrame {
  readonly element = element("iframe", { name: `vekInAppBrowser${++frameCount}`, title: "Page" });
  /** The origin that each mirror stands for. */
  private readonly mirrors = new Map<string, string>();
  private readonly listening = new AbortController();
  private requested = "";
  private begunWith?: string;
  /** The mirror whose agent has announced the page on show. */
  private agentOrigin?: string;
  /** Pages of mirrors that have loaded, less those that an agent has announced. */
  private unannounced = 0;
  /** The origin of the foreign page whose link or form is being followed. */
  private sender?: string;
  /** Until the first page comes: the timer that asks whether a file has come instead. */
  private downloadWatch?: number;

  constructor(private readonly report: (report: PageReport) => void) {
    const { signal } = this.listening;
    this.element.style.cssText = "flex: 1; border: 0";
    this.element.sandbox.value = SANDBOX;
    this.element.addEventListener("load", () => this.onLoad(), { signal });
    addEventListener("message", (event) => this.onMessage(event), { signal });
  }

  /** Loads one of the app's screens as soon as the frame is in the page, which spares that an empty page. */
  beginWith(url: string): void {
    this.begunWith = this.element.src = url;
  }

  /** With `fields` the page is asked for by a form. */
  async load(url: string, fields?: FormFields): Promise<void> {
    const hasBegun = url === this.begunWith;
    this.begunWith = undefined;
    if (hasBegun) {
      this.requested = url;
      return;
    }
    if (!this.requested && isWebAddress(url) && !isScreen(url)) this.watchForDownload();
    this.requested = url;
    if (/^(blob|data):/i.test(url) && (await saveUnlessViewable(url))) return this.report({ kind: "downloaded" });
    const isRedirected = this.element.contentDocument?.location.pathname === LEAVING_PATH;
    const address = isForeign(url) ? await this.mirrorOf(url) : isRedirected ? byRedirect(url) : url;
    const page = this.element.contentWindow;
    if (!page) return;
    if (!fields) return page.location.replace(address);
    const inputs = fields.map(([name, value]) => element("input", { type: "hidden", name, value }));
    const form = element("form", { method: "post", action: address, target: this.element.name }, ...inputs);
    document.body.append(form);
    // A field named "submit" hides the form's own method.
    HTMLFormElement.prototype.submit.call(form);
    form.remove();
  }

  /** A script may carry a secret, so it runs only in a page of the origin of `meantFor`. */
  run(code: string, meantFor: string, done: (result: unknown) => void): void {
    const page = this.element.contentWindow as typeof window | null;
    if (page && this.element.contentDocument) {
      if (isForeign(meantFor)) done(null);
      else runScript(page, code, done);
    } else if (page && this.agentOrigin && haveSameOrigin(meantFor, this.mirrors.get(this.agentOrigin) ?? "")) {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }) => done(data);
      page.postMessage(code, this.agentOrigin, [port2]);
    } else done(null);
  }

  dispose(): void {
    this.listening.abort();
    clearInterval(this.downloadWatch);
    this.element.remove();
  }

  /** The browser saves a file that it cannot show, and tells the page nothing. */
  private watchForDownload(): void {
    const since = Date.now();
    this.downloadWatch = setInterval(async () => {
      // A server that is away has sent no file.
      if (await askLocalServer("downloaded", { since }).catch(() => false)) this.report({ kind: "downloaded" });
    }, DOWNLOAD_INTERVAL);
  }

  private async mirrorOf(url: string): Promise<string> {
    const { origin, pathname, search, hash } = new URL(url);
    const mirror = await askLocalServer<string>("mirror", { origin, sender: this.sender });
    this.mirrors.set(mirror, origin);
    return mirror + pathname + search + hash;
  }

  private onLoad(): void {
    if (!this.element.contentDocument) {
      // Only the browser's error page is out of reach under an address of the app.
      if (isOwnPage(this.requested)) {
        this.report({ kind: "failed", url: this.requested, message: "The page could not be loaded" });
        return;
      }
      clearInterval(this.downloadWatch);
      this.unannounced++;
      setTimeout(() => this.reportSilentPage(), AGENT_DELAY);
      return;
    }
    const page = this.element.contentWindow as typeof window;
    const { href, pathname, search } = page.location;
    if (href === "about:blank" && this.requested !== href) return;
    if (pathname === LEAVING_PATH) {
      this.report({ kind: "leaving", url: new URLSearchParams(search).get("to") ?? "" });
      return;
    }
    clearInterval(this.downloadWatch);
    this.sender = undefined;
    watchPage(page, this.report);
    this.report({ kind: "started", url: href });
    this.report({ kind: "loaded", url: href });
  }

  /** A picture or a document has no agent to speak for it. */
  private reportSilentPage(): void {
    if (this.unannounced <= 0) return;
    this.unannounced = 0;
    this.report({ kind: "loaded", url: this.requested });
  }

  private onMessage({ source, origin, data }: MessageEvent<PageReport>): void {
    const original = this.mirrors.get(origin);
    if (source !== this.element.contentWindow || !original) return;
    clearInterval(this.downloadWatch);
    this.sender = original;
    if (data?.kind === "back") this.report(data);
    else if (data?.kind === "leaving") {
      // A page asks the app's server by itself, whatever it may claim here.
      if (isForeign(data.url) || isOwnPage(data.url)) this.report(data);
    }
    // A page may speak only for its own origin: saved credentials are filled in by address.
    else if (data?.kind !== "downloaded" && data?.url && haveSameOrigin(data.url, original)) {
      this.agentOrigin = origin;
      if (data.kind === "started") this.unannounced--;
      // In its full form: what is appended to a bare host name would make it another's.
      this.report({ ...data, url: new URL(data.url).href });
    }
  }
}
