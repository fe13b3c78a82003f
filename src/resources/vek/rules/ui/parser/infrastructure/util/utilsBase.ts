import constants from "./constants";

const DIGIT_CODES = [..."0123456789abcdef"].map((digit) => digit.charCodeAt(0));
const codes = new Array<number>(32).fill(0);

class utilsBaseLib {
  /** The place of a member in a payload, as messages give it: `$.content.outputs[2]`. */
  buildJsonPath(prefix: string | null | undefined, key: string, index?: number | null): string {
    const path = `${prefix ?? constants.lib.JSON_PATH_ROOT}.${key}`;
    return index != null && index >= 0 ? `${path}[${index}]` : path;
  }

  /** 32 random hexadecimal digits; no secret. A vocabulary needs tens of thousands, so one draw gives four digits. */
  createUUID(): string {
    let bits = 0;
    for (let i = 0; i < codes.length; i++) {
      bits = i % 4 ? bits >> 4 : Math.floor(Math.random() * 0x10000);
      codes[i] = DIGIT_CODES[bits & 15];
    }
    return String.fromCharCode(...codes);
  }
}

export default { lib: { utilsBaseLib } };
