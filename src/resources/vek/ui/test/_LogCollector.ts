import log from "vek.util.log";

/** Gathers what matchers have to say, to explain a wait that has run out. */
export default {
  /** The level of the test tools' loggers. */
  DEFAULT_LEVEL: log.Level.DEBUG,

  /** @returns The different messages that were logged during the call. */
  during(run: () => void): string[] {
    const last = log.getLogEntries().at(-1);
    run();
    const entries = log.getLogEntries();
    const added = entries.slice(last ? entries.lastIndexOf(last) + 1 : 0);
    return [...new Set(added.map(({ message }) => message))];
  },
};
