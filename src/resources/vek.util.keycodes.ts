type Characters<Text> = Text extends `${infer First}${infer Rest}` ? First | Characters<Rest> : never;
type Digit = Characters<"0123456789">;

const LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
const DIGITS = [..."0123456789"];

const series = <Name extends string>(names: string[], firstCode: number) =>
  Object.fromEntries(names.map((name, index) => [name, firstCode + index])) as Record<Name, number>;

/** What `keyCode` and `which` of key events say. */
const KeyCodes = {
  BACKSPACE: 8,
  TAB: 9,
  ENTER: 13,
  SHIFT: 16,
  CONTROL: 17,
  ALT: 18,
  BREAK: 19,
  CAPS_LOCK: 20,
  ESCAPE: 27,
  SPACE: 32,
  PAGE_UP: 33,
  PAGE_DOWN: 34,
  END: 35,
  HOME: 36,
  ARROW_LEFT: 37,
  ARROW_UP: 38,
  ARROW_RIGHT: 39,
  ARROW_DOWN: 40,
  INSERT: 45,
  DELETE: 46,
  CONTEXT_MENU: 93,
  NUMPAD_ASTERISK: 106,
  NUMPAD_PLUS: 107,
  NUMPAD_MINUS: 109,
  NUMPAD_COMMA: 110,
  NUMPAD_SLASH: 111,
  PLUS: 187,
  COMMA: 188,
  MINUS: 189,
  DOT: 190,
  ...series<Characters<typeof LETTERS>>([...LETTERS], 65),
  ...series<`DIGIT_${Digit}`>(
    DIGITS.map((digit) => `DIGIT_${digit}`),
    48,
  ),
  ...series<`NUMPAD_${Digit}`>(
    DIGITS.map((digit) => `NUMPAD_${digit}`),
    96,
  ),
  ...series<`F${Exclude<Digit, "0"> | 10 | 11 | 12}`>(
    Array.from({ length: 12 }, (_, index) => `F${index + 1}`),
    112,
  ),
};

declare global {
  interface VekUtil {
    KeyCodes: typeof KeyCodes;
  }
}

vek.util.KeyCodes = KeyCodes;

export default KeyCodes;
