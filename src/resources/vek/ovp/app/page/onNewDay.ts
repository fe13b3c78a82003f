import type Lifetime from "vek/ui/util/Lifetime";
import onReturn from "vek/ui/util/onReturn";

/** In milliseconds. */
const MINUTE = 60_000;

/** Calls back when somebody looks at the page on another day than before. Pages stay open for weeks. */
export default function onNewDay(lifetime: Lifetime, run: () => void): void {
  let day = new Date().toDateString();
  const look = () => {
    lifetime.start("day", MINUTE, look);
    const today = new Date().toDateString();
    if (document.hidden || !navigator.onLine || today === day) return;
    day = today;
    run();
  };
  // The timers of a device that sleeps stand still, and when it wakes up it takes a while to find its network.
  onReturn(lifetime, look);
  look();
}
