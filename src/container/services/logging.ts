import type { LogLevel } from "../calls";
import { challenges } from "../http/challenges";
import { type LogEntry, log, removeFromLog } from "../log";
import { Registration } from "../logon/Registration";
import { run } from "../run";
import { Refusal, type Service } from "../Service";
import { element, handToSystem } from "../ui/element";

const LEVELS: LogLevel[] = ["ERROR", "WARN", "INFO", "DEBUG"];
const KEPT_ENTRIES = 5000;
const TRIM_INTERVAL = 500;

let written = 0;
let keepsEntries = true;

export const logging: Service<"Logging"> = {
  actions: {
    logError: writer("ERROR"),
    logWarning: writer("WARN"),
    logInfo: writer("INFO"),
    logDebug: writer("DEBUG"),
    logRawMessage: (message) => write([], message),
    getLogLevel: () => run.logLevel ?? "ERROR",
    setLogLevel(level) {
      const known = LEVELS.find((name) => name === level);
      if (!known) throw new Refusal(`Unknown log level '${level}'`);
      run.logLevel = known;
    },
    /** The console is the page's own here, and has seen what was logged through it. */
    setDestination(destinations) {
      keepsEntries = destinations.includes("FILESYSTEM");
    },
    getLogEntries: textOfRun,
    getFormattedLogEntries: textOfRun,
    getFormattedLog: async () => (await ownEntries()).map(toRow).join("\n"),
    clearLog: () => removeFromLog(isOwn),

    /** A mail link carries no attachment: the log is saved for the user to attach. */
    async emailLog(to, subject, message) {
      handToSystem(new File([toText(await ownEntries())], "log.txt", { type: "text/plain" }));
      const [address, title, body] = [to, subject, message].map((text) => encodeURIComponent(text ?? ""));
      handToSystem(`mailto:${address}?subject=${title}&body=${body}`);
    },

    async uploadLog() {
      const registration = await Registration.current();
      if (!registration) throw new Refusal({ statusCode: 0, statusMessage: "Not registered with a server" });
      const body = toText(await ownEntries());
      const answer = await registration
        .send({
          method: "POST",
          url: `${registration.baseUrl}/clientlogs`,
          headers: { "Content-Type": "text/plain" },
          body,
        })
        .catch(({ message }: Error) => Promise.reject(new Refusal({ statusCode: 0, statusMessage: message })));
      const result = { statusCode: answer.status, statusMessage: await answer.content.text() };
      if (!challenges.isTaken(answer)) throw new Refusal(result);
      return result;
    },
  },
};

function writer(level: string) {
  return (message: string, tag?: string | null) => write([new Date().toISOString(), level, tag ?? ""], message);
}

async function write(head: string[], message: string): Promise<void> {
  if (!keepsEntries) return;
  await log.add({ runId: run.id, userId: run.userId, head, message });
  if (written++ % TRIM_INTERVAL === 0) await log.delete(...(await log.keys()).slice(0, -KEPT_ENTRIES));
}

async function textOfRun(): Promise<string> {
  return toText((await ownEntries()).filter(({ runId }) => runId === run.id));
}

const ownEntries = async () => (await log.values()).filter(isOwn);

/** What was logged before anyone had signed on tells of this start. */
const isOwn = ({ userId, runId }: LogEntry) => userId === run.userId || (!userId && runId === run.id);

const toText = (list: LogEntry[]) => list.map(({ head, message }) => [...head, message].join("#")).join("\n");

function toRow({ head, message }: LogEntry, index: number): string {
  const cell = element("td", {}, element("small", {}, head.join(" ")), element("br", {}), message);
  return element("tr", { className: index % 2 ? "even" : "odd" }, cell).outerHTML;
}
