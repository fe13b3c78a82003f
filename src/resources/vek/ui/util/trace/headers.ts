import type { Interaction } from "../interactions";

/** The values that stay the same for all requests of a page. */
export interface TraceContext {
  rootId: string;
  clientId: string;
  os: string;
  browser: string;
}

/** How much the back end records: the least, or what performance statistics need. */
const TRACE_LEVELS = { low: 0x0000, medium: 0x0a89 };

/** A number that does not fit is -1. A text is cut; with a negative width it keeps its end. */
function field(value: string | number | undefined, width: number): string {
  if (typeof value !== "number") return width < 0 ? (value ?? "").slice(width) : (value ?? "").slice(0, width);
  const text = String(Math.round(value));
  return text.length > width || text.includes("e") ? "-1" : text;
}

const hexOf = (text: string, length: number) =>
  Array.from(text.slice(-length).padEnd(length), (letter) =>
    (letter.charCodeAt(0) & 0xff).toString(16).padStart(2, "0"),
  )
    .join("")
    .toUpperCase();

/** A name must not bring the separator into the record, nor what a header can't carry. */
const plain = (text: string) => text.replace(/,|[^ -~]/g, "_");

/** Writes the headers that report measurements to the back end. */
const headers = {
  /** 32 hexadecimal digits. */
  createId: (): string =>
    Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, "0"))
      .join("")
      .toUpperCase(),

  /** In hexadecimal: trace level (2 bytes), component (32), action (40), root context id (16), transaction id (16). */
  passport(level: keyof typeof TRACE_LEVELS, rootId: string, transactionId: string, component = "", action = "") {
    const levelDigits = TRACE_LEVELS[level].toString(16).padStart(4, "0").toUpperCase();
    return levelDigits + hexOf(component, 32) + hexOf(action, 40) + rootId + transactionId;
  },

  statistics(interaction: Interaction, stepId: string | undefined, context: TraceContext): Record<string, string> {
    const main = [
      field(context.rootId, 32),
      field(stepId, 32),
      field(interaction.navigation, 16),
      field(interaction.roundtrip, 16),
      field(interaction.duration, 16),
      field(interaction.requests.length, 8),
      field(context.clientId, 40),
      field(interaction.networkTime, 16),
      field(interaction.requestTime, 16),
      field(context.os, 20),
      "VEK_PELTO",
    ];
    const optional = Object.assign(new Array<string>(19).fill(""), {
      0: field(plain(interaction.component), -20),
      1: field(plain(`${interaction.trigger}_${interaction.event}`), -20),
      3: field(context.browser, 20),
      4: field(interaction.bytesSent, 16),
      5: field(interaction.bytesReceived, 16),
      8: field(interaction.processing, 16),
      9: interaction.requestCompression ? "X" : "",
      14: field(interaction.busyDuration, 16),
    });
    return { "VEK-Perf-FESRec": main.join(), "VEK-Perf-FESRec-opt": optional.join() };
  },
};

export default headers;
