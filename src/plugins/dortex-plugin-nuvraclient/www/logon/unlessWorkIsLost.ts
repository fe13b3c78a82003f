interface Launchpad {
  Container?: { mayLeave?(): Promise<boolean> };
}

/**
 * Runs what ends the page for good. Where the launchpad has an app open with unsaved work, it asks the user first: once
 * the registration is gone, it would be too late to stay.
 */
export function unlessWorkIsLost(act: () => void): void {
  const launchpad: Launchpad | undefined = Reflect.get(vek, "brelm");
  const answer = launchpad?.Container?.mayLeave?.();
  if (answer) void answer.then((mayLeave) => mayLeave && act());
  else act();
}
