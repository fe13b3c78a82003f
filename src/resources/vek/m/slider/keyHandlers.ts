/** What the keys of a slider do: with a step or a far one, or the way to an end. */
interface Moves<Handler> {
  up: Handler;
  down: Handler;
  farUp: Handler;
  farDown: Handler;
  toMin: Handler;
  toMax: Handler;
}

/** Which keys move a slider's handles, for sliders of one handle and of two. */
export default function keyHandlers<Handler>({ up, down, farUp, farDown, toMin, toMax }: Moves<Handler>) {
  return {
    onvekincrease: up,
    onvekplus: up,
    onvekdecrease: down,
    onvekminus: down,
    onvekincreasemodifiers: farUp,
    onvekpageup: farUp,
    onvekdecreasemodifiers: farDown,
    onvekpagedown: farDown,
    onvekhome: toMin,
    onvekend: toMax,
  };
}
