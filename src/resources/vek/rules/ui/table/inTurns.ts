import type Lifetime from "vek/ui/util/Lifetime";

const PORTION = 20;
/** In milliseconds. After that the page answers its user first. */
const TURN = 10;

/** Works through a long list in portions, with breaks in which the user goes on. It stops when the lifetime ends. */
export default function inTurns<Entry>(
  entries: Entry[],
  lifetime: Lifetime,
  work: (portion: Entry[]) => void,
  onEnd: () => void,
): void {
  let done = 0;
  const takeTurn = () => {
    const end = performance.now() + TURN;
    for (; done < entries.length && performance.now() < end; done += PORTION) work(entries.slice(done, done + PORTION));
    lifetime.start("turn", 0, done < entries.length ? takeTurn : onEnd);
  };
  lifetime.start("turn", 0, takeTurn);
}
