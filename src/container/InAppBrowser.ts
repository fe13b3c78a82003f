/*
 * Shows a page in an iframe that is created hidden, and passes its load and its closing to
 * listeners. A type gets its channel with its first listener; until then its events are dropped.
 */
import { Channel } from "./Channel";
import { element, showLayer } from "./ui/element";

export type BrowserEventType = "loadstart" | "loadstop" | "loaderror" | "exit" | "backbutton";

export interface BrowserEvent {
  type: BrowserEventType;
  url: string;
  code?: number;
  message?: string;
  /** Windows only: the kind of a load error. */
  subType?: string;
}

type Listener = (event: BrowserEvent) => void;

/** Opens a page in a window over the app. */
export function openBrowser(url?: string, _target?: string, _options?: string): InAppBrowser {
  return new InAppBrowser(url || "about:blank");
}

export class InAppBrowser {
  private readonly channels = new Map<string, Channel<[BrowserEvent]>>();
  private readonly frame = element("iframe", { hidden: true });

  constructor(url: string) {
    // Looks the channel up at load time, so listeners added after the constructor still count.
    this.frame.onload = () => this.channels.get("loadstop")?.fire({ type: "loadstop", url });
    this.frame.src = url;
    showLayer(this.frame);
  }

  addEventListener(type: BrowserEventType, listener: Listener): void {
    if (!this.channels.has(type)) this.channels.set(type, new Channel());
    this.channels.get(type)?.subscribe(listener);
  }

  removeEventListener(type: BrowserEventType, listener: Listener): void {
    this.channels.get(type)?.unsubscribe(listener);
  }

  executeScript({ code }: { code: string }, callback?: ((results: unknown[]) => void) | null): void {
    const page = this.frame.contentWindow as typeof window;
    // `code` is the body of a function made in the page's own global scope: `return 1 + 1` hands
    // the callback `[2]`.
    page.setTimeout(() => callback?.([page.Function(code)()]));
  }

  show(): void {
    this.frame.hidden = false;
  }

  close(): void {
    // Goes first, so `exit` listeners find the frame already detached.
    this.frame.remove();
    this.channels.get("exit")?.fire({ type: "exit", url: "" });
  }
}
