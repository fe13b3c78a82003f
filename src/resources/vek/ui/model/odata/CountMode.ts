/** How a list learns its length: by a `$count` request, with its data (once or every time), both ways, or not at all. */
const CountMode = {
  Request: "Request",
  Inline: "Inline",
  InlineRepeat: "InlineRepeat",
  Both: "Both",
  None: "None",
} as const;
type CountMode = keyof typeof CountMode;

export default CountMode;
