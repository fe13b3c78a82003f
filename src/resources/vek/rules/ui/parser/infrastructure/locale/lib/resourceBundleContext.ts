import log from "vek.util.log";
import loadBundle from "../loadBundle";

const OPERATIONS = "op_messages_descriptions";
const messageTexts = loadBundle("messages_descriptions");
const operationTexts = loadBundle(OPERATIONS);

/** The text of a code. Each parameter takes the first place of its placeholder; a list is joined by commas. */
function getString(code: string, params: unknown[] | null | undefined, bundleId: string): string {
  let text = (bundleId.split(".").at(-1) === OPERATIONS ? operationTexts : messageTexts).getText(code);
  for (const [index, param] of params?.entries() ?? []) text = text.replace(`{${index}}`, () => String(param));
  log.debug(`code: ${code}, params: ${params ?? ""}\nMessage: ${text}`);
  return text;
}

export default { lib: { getString } };
