// Several windows may be open at the very first start. What one of them has been told holds for all.
const channel = new BroadcastChannel("nuvra-set-up");

/** For a window that still asks: it starts anew, and wants the passcode that the other one has been given. */
export function followSetUp(): void {
  channel.onmessage = () => container.exitApp();
}

export function announceSetUp(): void {
  channel.onmessage = null;
  channel.postMessage(null);
}
