import type { InAppBrowser } from "../../../container/browser/InAppBrowser";

type UnlessOver = <Value>(act: (value: Value) => void) => (value: Value) => void;

/** Several windows may ask their user to sign on. The first sign-on serves all. */
export default class OtherWindows {
  private readonly channel: BroadcastChannel;

  constructor(flow: string) {
    this.channel = new BroadcastChannel(`authproxy-${flow}`);
  }

  announceSignOn(): void {
    this.channel.postMessage(null);
  }

  /** Closes the sign-on page once its user has signed on in another window. What the page still brings then counts no more. */
  unlessSignedOn(openPage: (unlessOver: UnlessOver) => InAppBrowser | undefined, goOn: () => void): void {
    const { channel } = this;
    let isOver = false;
    const end = () => {
      isOver = true;
      channel.onmessage = null;
    };
    const page = openPage((act) => (value) => {
      if (isOver) return;
      end();
      act(value);
    });
    channel.onmessage = () => {
      end();
      page?.close();
      goOn();
    };
  }
}
