import DataType from "vek/ui/base/DataType";
import display from "../enums/display";

const PERCENT = String.raw`(\d{1,2}(\.\d+)?|100(\.0+)?)%`;
const CHANNEL = String.raw`[01]?\d{1,2}|2[0-4]\d|25[0-5]|${PERCENT}`;
const HUE = String.raw`[0-2]?\d{1,2}|3[0-5]\d|360`;
const ALPHA = String.raw`0(\.\d+)?|1(\.0+)?`;

const call = (name: string, ...values: string[]) =>
  `${name}\\(${values.map((value) => `\\s*(${value})\\s*`).join(",")}\\)`;

const NOTATIONS = [
  "#([0-9a-fA-F]{3}){1,2}",
  call("rgb", CHANNEL, CHANNEL, CHANNEL),
  call("rgba", CHANNEL, CHANNEL, CHANNEL, ALPHA),
  call("hsl", HUE, PERCENT, PERCENT),
  call("hsla", HUE, PERCENT, PERCENT, ALPHA),
  ...["transparent", "inherit", "", ...Object.values(display.ValueColor)],
];
const COLOR = new RegExp(`^(${NOTATIONS.join("|")})$`);

/** What browsers take for a colour besides the classic names: other spellings, keywords, the system's colours. */
const OTHER_WORDS =
  /grey|text|button|border|caption|^(rebecca|current|initial|unset|revert|canvas|field|mark|menu|scrollbar|background|highlight|window|threed|accent|selected|app|info)/;

const isColorName = (text: string) => /^[a-z]+$/.test(text) && !OTHER_WORDS.test(text) && CSS.supports("color", text);

/** A CSS colour, or one of the colours with a meaning. */
export default DataType.createType(
  "vek.m.ValueCSSColor",
  { isValid: (text: string) => COLOR.test(text) || isColorName(text) },
  DataType.getType("string"),
);
