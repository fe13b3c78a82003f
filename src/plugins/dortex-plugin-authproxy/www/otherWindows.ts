import type { InAppBrowser } from "../../../container/browser/InAppBrowser";

type UnlessOver = <Value>(act: (value: Value) => void) => (value: Value) => void;

const channel = new BroadcastChannel("authproxy-token");

/** Several windows may ask their user to sign on. The first sign-on serves all. */
const otherWindows = {
  announceToken: (): void => channel.postMessage(null),

  /** Closes the sign-on page once another window has kept a token. What the page still brings then counts no more. */
  unlessTokenComes(openPage: (unlessOver: UnlessOver) => InAppBrowser | undefined, goOn: () => void): void {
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
  },
};

export default otherWindows;
