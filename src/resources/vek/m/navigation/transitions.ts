import type Control from "vek/ui/core/Control";
import isMotionWanted from "vek/ui/core/isMotionWanted";

/** Ends with `from` hidden and `to` in place, and then calls `done` once. May return a function that has it end at once. */
export type Movement = (from: Control, to: Control, done: () => void, parameters?: unknown) => unknown;

export interface Transition {
  to: Movement;
  back: Movement;
}

/** For each page, the classes to add ("+Left") and to remove ("-Hidden"), without their common prefix. */
interface Change {
  from?: string;
  to?: string;
}

interface Script {
  /** Each after its delay, counted from the one before; the last starts the movement. */
  steps: (Change & { after?: number })[];
  /** The pages whose own transitions must have ended. */
  awaited: (keyof Change)[];
  /** For when the browser reports no end. */
  fallback: number;
  end: Change;
}

const END_EVENTS = ["transitionend", "webkitTransitionEnd", "animationend"];

const slide = (away: string, steps: Script["steps"], after: number, start: string): Script => ({
  steps: [...steps, { after, to: `+Sliding +Center -${start}`, from: `+Sliding -Center +${away}` }],
  awaited: ["from", "to"],
  fallback: 400,
  end: { to: "-Sliding -Center", from: `-Sliding +Hidden -${away}` },
});

const flip = (start: string, away: string): Script => ({
  steps: [
    { to: `+Flip${start} -Hidden` },
    { after: 60, to: `+Flipping -Flip${start}`, from: `+Flipping +Flip${away}` },
  ],
  awaited: ["from", "to"],
  fallback: 600,
  end: { to: "-Flipping", from: `-Flipping +Hidden -Flip${away}` },
});

const door = (way: string): Script => ({
  steps: [{ to: `+Dooring +DoorIn${way} -Hidden`, from: `+Dooring +DoorOut${way}` }],
  awaited: ["from", "to"],
  fallback: 1000,
  end: { to: `-Dooring -DoorIn${way}`, from: `-Dooring +Hidden -DoorOut${way}` },
});

const show: Movement = (from, to, done) => {
  apply({ from, to }, { from: "+Hidden", to: "-Hidden" });
  done();
};

/** The ways from one page to another, by name. Apps may add their own. */
const transitions: Record<string, Transition> = {
  show: { to: show, back: show },
  slide: {
    to: play(slide("Left", [{ from: "+Center" }, { after: 0, to: "+Right -Hidden" }], 60, "Right")),
    back: play(slide("Right", [{ to: "+Left -Hidden", from: "+Center" }], 100, "Left")),
  },
  fade: {
    to: play({
      steps: [{ to: "+Transparent -Hidden" }, { after: 10, to: "+Fading -Transparent +Opaque" }],
      awaited: ["to"],
      fallback: 600,
      end: { from: "+Hidden", to: "-Fading -Opaque" },
    }),
    back: play({
      steps: [
        { from: "+Opaque", to: "-Hidden" },
        { after: 10, from: "+Fading -Opaque +Transparent" },
      ],
      awaited: ["from"],
      fallback: 600,
      end: { from: "-Fading +Hidden -Transparent" },
    }),
  },
  flip: { to: play(flip("Next", "Previous")), back: play(flip("Previous", "Next")) },
  door: { to: play(door("Next")), back: play(door("Previous")) },
};

function play({ steps, awaited, fallback, end }: Script): Movement {
  return (from, to, done) => {
    const pages = { from, to };
    const listening = new AbortController();
    const ahead = [...steps];
    let timer = 0;
    const finish = () => {
      clearTimeout(timer);
      listening.abort();
      for (const change of [...ahead, end]) apply(pages, change);
      done();
    };
    const awaitEnd = () => {
      const pending = new Set(awaited);
      timer = window.setTimeout(finish, delay(fallback));
      for (const side of awaited) {
        // What moves inside a page reports its end too.
        const onEnd = ({ target, currentTarget }: Event) => {
          if (target === currentTarget && pending.delete(side) && pending.size === 0) finish();
        };
        for (const type of END_EVENTS)
          pages[side].getDomRef()?.addEventListener(type, onEnd, { signal: listening.signal });
      }
    };
    const run = () => {
      const [step] = ahead;
      const take = () => {
        apply(pages, step);
        ahead.shift();
        run();
      };
      if (!step) awaitEnd();
      else if (step.after === undefined) take();
      else timer = window.setTimeout(take, delay(step.after));
    };
    run();
    return finish;
  };
}

/** Where nothing moves, nobody is kept waiting. */
function delay(nominal: number): number {
  return isMotionWanted() ? nominal : 0;
}

function apply(pages: Record<keyof Change, Control>, change: Change): void {
  for (const side of ["to", "from"] as const) {
    for (const word of change[side]?.split(" ") ?? []) {
      pages[side].toggleStyleClass(`vekMNavItem${word.slice(1)}`, word[0] === "+");
    }
  }
}

export default transitions;
