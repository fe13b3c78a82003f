import KeyCodes from "vek.util.keycodes";

/** What the tests read; both native and wrapped events have it. */
export interface KeyState {
  type: string;
  key?: string;
  keyCode?: number;
  which?: number;
  detail?: number;
  shiftKey?: boolean;
  ctrlKey?: boolean;
  altKey?: boolean;
  metaKey?: boolean;
}

type Test = (event: KeyState) => boolean;

const { ARROW_DOWN, ARROW_LEFT, ARROW_RIGHT, ARROW_UP, END, ENTER, HOME, SPACE } = KeyCodes;
const [NONE, SHIFT, ALT, CONTROL] = [0, 1, 2, 4];

/** The command key counts as the control key. */
const modifiersOf = (event: KeyState) =>
  (event.shiftKey ? SHIFT : 0) | (event.altKey ? ALT : 0) | (event.ctrlKey || event.metaKey ? CONTROL : 0);
const codeOf = (event: KeyState) => event.keyCode || event.which || 0;
const isRTL = () => vek.ui.getCore().getConfiguration().getRTL();

const key =
  (...codes: number[]): Test =>
  (event) =>
    codes.includes(codeOf(event));
const forward: Test = (event) => codeOf(event) === (isRTL() ? ARROW_LEFT : ARROW_RIGHT);
const backward: Test = (event) => codeOf(event) === (isRTL() ? ARROW_RIGHT : ARROW_LEFT);
const either =
  (first: Test, second: Test): Test =>
  (event) =>
    first(event) || second(event);
const only =
  (test: Test, modifiers = NONE): Test =>
  (event) =>
    modifiersOf(event) === modifiers && test(event);
const modified =
  (test: Test): Test =>
  (event) =>
    modifiersOf(event) !== NONE && test(event);
/** Many keyboards need Shift for a sign. */
const sign =
  (character: string, numpadCode: number): Test =>
  (event) =>
    modifiersOf(event) <= SHIFT && (event.key === character || codeOf(event) === numpadCode);

const previous = either(backward, key(ARROW_UP));
const next = either(forward, key(ARROW_DOWN));
const decrease = either(backward, key(ARROW_DOWN));
const increase = either(forward, key(ARROW_UP));

/** In the order in which controls get them. */
const TESTS = {
  vekdown: only(key(ARROW_DOWN)),
  vekdownmodifiers: modified(key(ARROW_DOWN)),
  vekshow: either(only(key(KeyCodes.F4)), only(key(ARROW_DOWN), ALT)),
  vekup: only(key(ARROW_UP)),
  vekupmodifiers: modified(key(ARROW_UP)),
  vekhide: only(key(ARROW_UP), ALT),
  vekleft: only(key(ARROW_LEFT)),
  vekleftmodifiers: modified(key(ARROW_LEFT)),
  vekright: only(key(ARROW_RIGHT)),
  vekrightmodifiers: modified(key(ARROW_RIGHT)),
  vekhome: only(key(HOME)),
  vekhomemodifiers: modified(key(HOME)),
  vektop: only(key(HOME), CONTROL),
  vekend: only(key(END)),
  vekendmodifiers: modified(key(END)),
  vekbottom: only(key(END), CONTROL),
  vekpageup: only(key(KeyCodes.PAGE_UP)),
  vekpageupmodifiers: modified(key(KeyCodes.PAGE_UP)),
  vekpagedown: only(key(KeyCodes.PAGE_DOWN)),
  vekpagedownmodifiers: modified(key(KeyCodes.PAGE_DOWN)),
  vekselect: only(key(ENTER, SPACE)),
  vekselectmodifiers: modified(key(ENTER, SPACE)),
  vekspace: only(key(SPACE)),
  vekspacemodifiers: modified(key(SPACE)),
  vekenter: only(key(ENTER)),
  vekentermodifiers: modified(key(ENTER)),
  vekexpand: only(key(KeyCodes.NUMPAD_PLUS)),
  vekbackspace: only(key(KeyCodes.BACKSPACE)),
  vekbackspacemodifiers: modified(key(KeyCodes.BACKSPACE)),
  vekdelete: only(key(KeyCodes.DELETE)),
  vekdeletemodifiers: modified(key(KeyCodes.DELETE)),
  vekexpandmodifiers: modified(key(KeyCodes.NUMPAD_PLUS)),
  vekcollapse: only(key(KeyCodes.NUMPAD_MINUS)),
  vekcollapsemodifiers: modified(key(KeyCodes.NUMPAD_MINUS)),
  vekcollapseall: only(key(KeyCodes.NUMPAD_ASTERISK)),
  vekescape: only(key(KeyCodes.ESCAPE)),
  vektabnext: only(key(KeyCodes.TAB)),
  vektabprevious: only(key(KeyCodes.TAB), SHIFT),
  vekskipforward: only(key(KeyCodes.F6)),
  vekskipback: only(key(KeyCodes.F6), SHIFT),
  vekprevious: only(previous),
  vekpreviousmodifiers: modified(previous),
  veknext: only(next),
  veknextmodifiers: modified(next),
  vekdecrease: only(decrease),
  vekminus: sign("-", KeyCodes.NUMPAD_MINUS),
  vekdecreasemodifiers: modified(decrease),
  vekincrease: only(increase),
  vekplus: sign("+", KeyCodes.NUMPAD_PLUS),
  vekincreasemodifiers: modified(increase),
  /** A second click soon after the first, too slow to be a double click. */
  vekdelayeddoubleclick: isDelayedDoubleClick,
};

const clickGaps = new WeakMap<object, number>();
let lastClick: { target?: unknown; time: number } = { time: 0 };

function isDelayedDoubleClick(event: KeyState & { target?: unknown; originalEvent?: object }): boolean {
  const click = event.originalEvent ?? event;
  if (!clickGaps.has(click)) {
    const time = Date.now();
    clickGaps.set(click, event.target === lastClick.target ? time - lastClick.time : 0);
    lastClick = { target: event.target, time };
  }
  const gap = clickGaps.get(click) ?? 0;
  return gap >= 300 && gap <= 1300;
}

export type PseudoEventName = keyof typeof TESTS;

interface PseudoEvent {
  sName: PseudoEventName;
  /** The browser events that can mean it. */
  aTypes: string[];
  fnCheck: Test;
}

/** What key presses mean to controls: `vekenter` reaches their `onvekenter`. */
const PseudoEvents = Object.fromEntries(
  Object.entries(TESTS).map(([sName, fnCheck]) => [
    sName,
    { sName, aTypes: [fnCheck === isDelayedDoubleClick ? "click" : "keydown"], fnCheck },
  ]),
) as Record<PseudoEventName, PseudoEvent>;

declare global {
  interface VekUtil {
    PseudoEvents: typeof PseudoEvents;
  }
}

vek.util.PseudoEvents = PseudoEvents;

export default PseudoEvents;
