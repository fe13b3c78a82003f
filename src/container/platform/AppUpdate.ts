import { platformId } from "../device";
import { Emitter } from "../Emitter";
import { appEvents } from "../events";
import { type Answer, headerOf, isSuccess } from "../http/relay";
import { Registration } from "../logon/Registration";
import { isStartPage, navigate } from "../webView";
import { contentTrial } from "./contentTrial";
import { CONTENT_PAGE, contents, hasFailed, noteNewContent } from "./enterContent";

export interface UpdateEvent {
  type: "checking" | "noupdate" | "downloading" | "progress" | "updateready" | "error";
  statusCode?: number;
  statusMessage?: string;
  lengthComputable?: boolean;
  loaded?: number;
  total?: number;
}

type Listener = (event: UpdateEvent) => void;

/** Fetches the app's content from the server that the device is registered with. */
export class AppUpdate extends Emitter<UpdateEvent> {
  onupdateready: Listener | null = null;
  private download?: AbortController;
  private checksAlways = false;
  private isWanted = false;

  constructor() {
    super();
    for (const type of ["onVekLogonSuccess", "onVekResumeSuccess"]) {
      const events = platformId === "windows" ? appEvents : document;
      events.addEventListener(type, () => (this.isWanted || this.checksAlways) && void this.check());
    }
  }

  /** Whether to check after every logon and resume. */
  autoCheck(enabled: boolean): void {
    this.checksAlways = enabled;
    if (enabled && !isStartPage()) void contentTrial.end();
  }

  /** Checks now, or after the logon when there has been none. */
  update(): void {
    this.isWanted = true;
    if (!isStartPage()) void contentTrial.end();
    void Registration.current().then((registration) => registration && this.check());
  }

  cancelDownload(): void {
    this.download?.abort();
  }

  reloadApp(): void {
    navigate(CONTENT_PAGE);
  }

  private async check(): Promise<void> {
    if (this.download) return;
    this.download = new AbortController();
    const { signal } = this.download;
    this.isWanted = false;
    this.fire({ type: "checking" });
    const outcome = await this.fetchContent(signal).catch(
      ({ message }): UpdateEvent => ({ type: "error", statusMessage: message }),
    );
    this.download = undefined;
    if (signal.aborted) return;
    this.fire(outcome);
    if (outcome.type === "updateready") this.onupdateready?.(outcome);
  }

  private async fetchContent(signal: AbortSignal): Promise<UpdateEvent> {
    const registration = await Registration.current();
    if (!registration) return { type: "error", statusMessage: "Not registered with a server" };
    const revision = hasFailed ? undefined : (await contents.get("content"))?.revision;
    const url = `${registration.baseUrl}/bundles/${encodeURIComponent(registration.data.appId)}`;
    const headers = { Accept: "text/html", ...(revision && { "If-None-Match": revision }) };
    const answer = await registration.send({ method: "GET", url, headers, signal, streams: true });
    if ([304, 404].includes(answer.status)) return { type: "noupdate" };
    // What came by a redirect, or without a revision, is some other page: a sign-on form, for instance.
    const offered = answer.url === new URL(url).href ? headerOf(answer, "etag") : undefined;
    if (!isSuccess(answer) || !offered) return { type: "error", statusCode: answer.status };
    this.fire({ type: "downloading" });
    await contents.put("content", { revision: offered, page: await this.read(answer) });
    noteNewContent();
    return { type: "updateready" };
  }

  private read(answer: Answer): Promise<string> {
    const total = Number(headerOf(answer, "content-length"));
    let loaded = 0;
    const counter = new TransformStream<Uint8Array>({
      transform: (chunk, output) => {
        loaded += chunk.length;
        this.fire({ type: "progress", lengthComputable: loaded <= total, loaded, total });
        output.enqueue(chunk);
      },
    });
    return new Response(answer.content.body?.pipeThrough(counter)).text();
  }

  private fire(event: UpdateEvent): void {
    this.channelOf(event.type).fire(event);
  }
}

declare global {
  interface Vek {
    AppUpdate: AppUpdate;
  }
}
