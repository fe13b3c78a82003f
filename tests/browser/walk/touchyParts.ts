import HBox from "vek/m/HBox";
import Text from "vek/m/Text";
import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import SimpleType from "vek/ui/model/SimpleType";

class Unforeseen extends Error {}

/** Each part of an app fails for other texts. */
const PARTS = ["formatter", "type", "control"] as const;
type Part = (typeof PARTS)[number];

const failsFor = (part: Part, text: string) => Number(text.match(/\d+/)) % PARTS.length === PARTS.indexOf(part);

function take(part: Part, text?: string | null): string {
  if (text && failsFor(part, text)) throw new Unforeseen(`The ${part} fails for some`);
  return text ?? "";
}

const TouchyType = SimpleType.extend("walk.TouchyType", {
  formatValue: (text?: string) => take("type", text),
  parseValue: (text: string) => text,
  validateValue() {},
});

const TouchyControl = Control.extend("walk.TouchyControl", {
  metadata: { properties: { text: "string" } },
  renderer: (output: RenderManager, control: Control) =>
    void output
      .open("span", { root: control })
      .writeEscaped(take("control", control.getProperty("text")))
      .close("span"),
}) as unknown as new (
  settings: object,
) => Control;

/** Parts of an app that meet texts which nobody has thought of. */
const touchyParts = {
  create: (path: string): Control =>
    new HBox({
      items: [
        new Text({ text: { path, formatter: (text?: string) => take("formatter", text) } }),
        new Text({ text: { path, type: new TouchyType() } }),
        new TouchyControl({ text: { path } }),
      ],
    }).addStyleClass("touchyParts"),

  /** What they have drawn within a node. */
  textIn: (node: Element): string | undefined => node.querySelector(".touchyParts")?.textContent ?? undefined,

  /** What they are to show for a text: each that text, or nothing. */
  textFor: (text: string): string => PARTS.map((part) => (failsFor(part, text) ? "" : text)).join(""),

  /** A listener that fails, too. */
  hear: (text: string): void => void take("control", text),

  /** Keeps quiet about what fails here on purpose. @returns Ends that. */
  ignoreFailures(): () => void {
    const tell = globalThis.reportError;
    globalThis.reportError = (error) => error instanceof Unforeseen || tell(error);
    return () => {
      globalThis.reportError = tell;
    };
  },
};

export default touchyParts;
