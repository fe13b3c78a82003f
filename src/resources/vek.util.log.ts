const Level = { NONE: -1, FATAL: 0, ERROR: 1, WARNING: 2, INFO: 3, DEBUG: 4, TRACE: 5, ALL: 6 } as const;

const CONSOLE_METHODS = ["error", "error", "warn", "info", "debug", "debug"] as const;
const KEPT_ENTRIES = 1000;

export interface LogEntry {
  timestamp: number;
  level: number;
  message: string;
  details: string;
  component: string;
}

/** The most talkative level by component; the empty name stands for all that have none of their own. */
const levels = new Map<string, number>([["", Level.ERROR]]);
const entries: LogEntry[] = [];

/** Writes to the console and keeps the latest entries. A logger's component is used where a call names none. */
function createLogger(ownComponent: string) {
  const getLevel = (component = ownComponent) => (levels.get(component) ?? levels.get("")) as number;
  const isLoggable = (level: number = Level.DEBUG, component?: string) => level <= getLevel(component);

  const writerFor = (level: number) => (message: unknown, details?: unknown, component?: string) => {
    if (!isLoggable(level, component)) return;
    const entry = {
      timestamp: Date.now(),
      level,
      message: String(message ?? ""),
      details: String(details ?? ""),
      component: component ?? ownComponent,
    };
    if (entries.push(entry) > KEPT_ENTRIES) entries.shift();
    const text = [entry.message, entry.details, entry.component].filter(Boolean).join(" - ");
    // An error also tells where it arose.
    console[CONSOLE_METHODS[level]](text, ...(details instanceof Error ? [details] : []));
  };

  return {
    fatal: writerFor(Level.FATAL),
    error: writerFor(Level.ERROR),
    warning: writerFor(Level.WARNING),
    info: writerFor(Level.INFO),
    debug: writerFor(Level.DEBUG),
    trace: writerFor(Level.TRACE),
    isLoggable,
    getLevel,
    setLevel(level: number, component = ownComponent): void {
      levels.set(component, level);
    },
  };
}

/** The framework's log. */
const log = {
  ...createLogger(""),
  Level,
  LogLevel: Level,

  /** A logger for one component; `level` counts only while the component has no level yet. */
  getLogger(component: string, level?: number) {
    if (level !== undefined && !levels.has(component)) levels.set(component, level);
    return createLogger(component);
  },

  getLogEntries: (): LogEntry[] => [...entries],
};

declare global {
  interface VekUtil {
    log: typeof log;
  }
}

vek.util.log = log;

export default log;
