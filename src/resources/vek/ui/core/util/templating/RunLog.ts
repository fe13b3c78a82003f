import log from "vek.util.log";

const COMPONENT = "vek.ui.core.util.XMLPreprocessor";

/** The messages of one run, which show how deep in the template they arose. */
export default class RunLog {
  static COMPONENT = COMPONENT;
  private depth = 0;
  private hasWarned = false;
  private readonly isDebugging = log.isLoggable(log.Level.DEBUG, COMPONENT);

  constructor(private readonly caller: string) {}

  /** Runs the work one level deeper. */
  within(element: Element, work: () => void): void {
    this.depth++;
    work();
    if (this.isDebugging) log.debug(this.line(["Finished"]), `</${element.nodeName}>`, COMPONENT);
    this.depth--;
  }

  debug(element: Element | undefined, ...parts: unknown[]): void {
    if (this.isDebugging) log.debug(this.line(parts), element && startTag(element), COMPONENT);
  }

  warn(element: Element | undefined, ...parts: unknown[]): void {
    if (!log.isLoggable(log.Level.WARNING, COMPONENT)) return;
    if (!this.hasWarned && !this.isDebugging)
      log.warning(`Warning(s) during processing of ${this.caller}`, null, COMPONENT);
    this.hasWarned = true;
    log.warning(this.line(parts), element && startTag(element), COMPONENT);
  }

  /** Logs the error that ends the run, and gives it to be thrown. */
  error(text: string, element: Element): Error {
    const message = text + startTag(element);
    log.error(message, this.caller, COMPONENT);
    return new Error(`${this.caller}: ${message}`);
  }

  private line(parts: unknown[]): string {
    return `[${String(this.depth).padStart(2)}] ${parts.map(String).join(" ")}`;
  }
}

function startTag(element: Element): string {
  const attributes = [...element.attributes].map(({ name, value }) => ` ${name}="${value}"`).join("");
  return `<${element.nodeName}${attributes}${element.hasChildNodes() ? ">" : "/>"}`;
}
