import { haveSameOrigin, isDocument, isScreen, isWebAddress } from "../addresses";
import { newId } from "../bytes";
import { askLocalServer } from "../http/relay";
import { element } from "../ui/element";
import { type Document, readDocument } from "./readDocument";
import { type FormFields, type PageReport, runScript, watchPage } from "./watchPage";

/** Where the local server sends a frame in place of redirecting it to another origin. */
const LEAVING_PATH = "/local/leave";

/** An agent's first message may come after its frame's load event. */
const AGENT_DELAY = 1000;

const DOWNLOAD_INTERVAL = 500;

/** All that a sign-on page needs, but never the navigation of the top window, where it could pose as the app. */
const SANDBOX = "allow-downloads allow-forms allow-modals allow-popups allow-same-origin allow-scripts";
/** The browser gives a document the origin of the page that has made it, which would be the app's. */
const DOCUMENT_SANDBOX = SANDBOX.replace(" allow-same-origin", "");
const EMPTY_PAGE = "about:blank";
/** As which a page without an origin is known. */
const NO_ORIGIN = "null";

let frameCount = 0;

const withoutFragment = (url: string) => url.split("#")[0];

/** What an agent says. Of a download only the window can know. */
type AgentReport = Exclude<PageReport, { kind: "downloaded" }>;

const KINDS: unknown[] = ["started", "loaded", "moved", "leaving", "failed"] satisfies AgentReport["kind"][];

/** Any script of the page can send a message. */
function isReport(message: unknown): message is AgentReport {
  const { kind, url } = Object(message);
  return kind === "back" || (KINDS.includes(kind) && URL.canParse(url));
}

/** All but the app's own screens: what a server sends may be anyone's, whatever its address. */
const isMirrored = (url: string) => isWebAddress(url) && !isScreen(url);

/**
 * A frame whose pages can be watched and scripted. But for the app's own screens they come through a mirror of the local
 * server, which has an origin of its own, or have no origin: they can reach neither the app nor its data.
 */
export class PageFrame {
  element = this.createFrame();
  /** Mirrors are not shared: a document in one window could read what is typed into a sign-on page in another. */
  private readonly id = newId();
  /** The origin that each mirror stands for. */
  private readonly mirrors = new Map<string, string>();
  /** On show, if it is one that a page has made. */
  private document?: Document;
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
    addEventListener("message", (event) => this.onMessage(event), { signal: this.listening.signal });
  }

  /** No page is on show: the first one has yet to come, or a server's redirect has ended the last one. */
  get isEmpty(): boolean {
    const shown = this.element.contentDocument?.location;
    return shown?.href === EMPTY_PAGE || shown?.pathname === LEAVING_PATH;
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
    const isFirst = !this.requested || this.requested === EMPTY_PAGE;
    if (isFirst && isMirrored(url)) this.watchForDownload();
    this.requested = url;
    if (isDocument(url)) return this.loadDocument(url);
    if (this.document) this.leaveDocument();
    const address = isMirrored(url) ? await this.mirrorOf(url) : url;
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
    const agent = this.agentFor(meantFor);
    if (page && this.element.contentDocument && !isMirrored(meantFor)) runScript(page, code, done);
    else if (page && agent) {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }) => done(data);
      page.postMessage(code, agent, [port2]);
    } else done(null);
  }

  /** Settles once the browser has the cookies that the app's own server has set in this window. */
  async dispose(): Promise<void> {
    this.listening.abort();
    clearInterval(this.downloadWatch);
    this.element.remove();
    if (![...this.mirrors.values()].includes(location.origin)) return;
    // A server that is away has no use for them.
    await askLocalServer("cookies/fromWindows").catch(() => {});
  }

  private createFrame(): HTMLIFrameElement {
    const frame = element("iframe", { name: `vekInAppBrowser${++frameCount}`, title: "Page" });
    frame.style.cssText = "flex: 1; border: 0";
    frame.sandbox.value = SANDBOX;
    frame.addEventListener("load", () => frame === this.element && this.onLoad());
    return frame;
  }

  /** Up to now the frame was empty. */
  private async loadDocument(url: string): Promise<void> {
    this.document = await readDocument(url);
    if (!this.document) return this.report({ kind: "downloaded" });
    this.element.sandbox.value = DOCUMENT_SANDBOX;
    if ("page" in this.document) this.element.srcdoc = this.document.page;
    else this.element.contentWindow?.location.replace(this.document.address);
  }

  /** The frame goes too: once it admits origins again, the document could lead itself to one. */
  private leaveDocument(): void {
    this.document = undefined;
    const frame = this.createFrame();
    this.element.replaceWith(frame);
    this.element = frame;
  }

  /** The origin of the agent that may get what is meant for an address. */
  private agentFor(url: string): string | undefined {
    if (this.document) {
      const isMeant = "page" in this.document && withoutFragment(url) === withoutFragment(this.requested);
      return isMeant ? "*" : undefined;
    }
    const original = this.mirrors.get(this.agentOrigin ?? "") ?? "";
    return isMirrored(url) && haveSameOrigin(url, original) ? this.agentOrigin : undefined;
  }

  /** The browser saves a file that it cannot show, and tells the page nothing. */
  private watchForDownload(): void {
    const since = Date.now();
    this.downloadWatch = setInterval(async () => {
      // A server that is away has sent no file.
      const hasCome = askLocalServer("downloaded", { window: this.id, since }).catch(() => false);
      if (await hasCome) this.report({ kind: "downloaded" });
    }, DOWNLOAD_INTERVAL);
  }

  private async mirrorOf(url: string): Promise<string> {
    const { origin, pathname, search, hash } = new URL(url);
    const isRedirected = this.element.contentDocument?.location.pathname === LEAVING_PATH;
    const order = { origin, window: this.id, sender: this.sender, isRedirected };
    const mirror = await askLocalServer<string>("mirror", order);
    this.mirrors.set(mirror, origin);
    return mirror + pathname + search + hash;
  }

  private onLoad(): void {
    if (!this.element.contentDocument) {
      if (this.document) {
        this.report({ kind: "started", url: this.requested });
        this.report({ kind: "loaded", url: this.requested });
        return;
      }
      // Only the browser's error page is out of reach under an address of the app.
      if (isScreen(this.requested)) {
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
    if (href === EMPTY_PAGE && this.requested !== href) return;
    if (pathname === LEAVING_PATH) {
      this.report({ kind: "leaving", url: new URLSearchParams(search).get("to") ?? "" });
      return;
    }
    clearInterval(this.downloadWatch);
    this.sender = undefined;
    watchPage(page, this.report, (origin) => this.mirrors.has(origin));
    this.report({ kind: "started", url: href });
    this.report({ kind: "loaded", url: href });
  }

  /** A picture or a document has no agent to speak for it. */
  private reportSilentPage(): void {
    if (this.unannounced <= 0) return;
    this.unannounced = 0;
    this.report({ kind: "loaded", url: this.requested });
  }

  private onMessage({ source, origin, data }: MessageEvent<unknown>): void {
    if (source !== this.element.contentWindow || !isReport(data)) return;
    if (this.document) {
      if (origin === NO_ORIGIN) this.onDocumentMessage(data);
      return;
    }
    const original = this.mirrors.get(origin);
    if (!original) return;
    clearInterval(this.downloadWatch);
    this.sender = original;
    if (data.kind === "back" || data.kind === "leaving") this.report(data);
    // A page may speak only for its own origin: saved credentials are filled in by address.
    else if (haveSameOrigin(data.url, original)) {
      this.agentOrigin = origin;
      if (data.kind === "started") this.unannounced--;
      // In its full form: what is appended to a bare host name would make it another's.
      this.report({ ...data, url: new URL(data.url).href });
    }
  }

  private onDocumentMessage(data: AgentReport): void {
    this.sender = NO_ORIGIN;
    if (data.kind === "back" || data.kind === "leaving") this.report(data);
    else if (data.kind === "moved") {
      this.report({ kind: "moved", url: withoutFragment(this.requested) + new URL(data.url).hash });
    }
  }
}
