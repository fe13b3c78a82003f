/** What one step of the user cost, with the requests that it caused. Times are milliseconds. */
export interface Interaction {
  /** The browser event's type, or "startup". */
  event: string;
  /** The id of the control. */
  trigger: string;
  component: string;
  appVersion: string;
  start: number;
  end: number;
  duration: number;
  /** Name lookup and connecting, of all requests. */
  navigation: number;
  /** During which at least one request was open. */
  roundtrip: number;
  /** During which none was. */
  processing: number;
  /** Of all requests, added up. */
  requestTime: number;
  networkTime: number;
  busyDuration: number;
  requests: PerformanceResourceTiming[];
  bytesSent: number;
  bytesReceived: number;
  requestCompression?: boolean;
  vekStatistics: { url: string; statistics: string; timing?: PerformanceResourceTiming }[];
}

export interface InteractionSource {
  getId(): string;
}

export type ComponentInfo = Pick<Interaction, "component" | "appVersion">;

const UNKNOWN = "undetermined";
const KEPT_INTERACTIONS = 100;

const completed: Interaction[] = [];
let pending: Interaction | undefined;
let findComponent: ((source: InteractionSource) => ComponentInfo | undefined) | undefined;

const interactions = {
  /** Completes the pending interaction and begins the next. */
  startInteraction(event = UNKNOWN, source?: InteractionSource): void {
    interactions.endInteraction(true);
    // The browser's buffer is small and stops recording when it is full.
    performance.clearResourceTimings();
    const start = performance.now();
    pending = {
      event,
      trigger: source?.getId() ?? UNKNOWN,
      ...((source && findComponent?.(source)) ?? { component: UNKNOWN, appVersion: "" }),
      ...{ start, end: 0, duration: 0, navigation: 0, roundtrip: 0, processing: 0, requestTime: 0, networkTime: 0 },
      ...{ busyDuration: 0, requests: [], bytesSent: 0, bytesReceived: 0, vekStatistics: [] },
    };
  },

  /** Notes that the work has come to rest. Answers may still cause more, so only `force` completes the interaction. */
  endInteraction(force = false): void {
    if (!pending) return;
    if (!force || !pending.end) pending.end = performance.now();
    if (!force) return;
    if (completed.push(complete(pending)) > KEPT_INTERACTIONS) completed.shift();
    pending = undefined;
  },

  getPendingInteractionMeasurement: (): Interaction | undefined => pending,

  getAllInteractionMeasurements: (): Interaction[] => [...completed],

  getRequestTimings: () => performance.getEntriesByType("resource") as PerformanceResourceTiming[],

  /** For the layer that knows which component owns a control. */
  _setComponentFinder(finder: typeof findComponent): void {
    findComponent = finder;
  },
};

function complete(interaction: Interaction): Interaction {
  interaction.requests = interactions.getRequestTimings().filter(({ startTime }) => startTime >= interaction.start);
  let coveredUntil = 0;
  for (const { startTime, requestStart, responseEnd } of interaction.requests) {
    interaction.requestTime += responseEnd - startTime;
    interaction.navigation += Math.max(0, requestStart - startTime);
    interaction.roundtrip += Math.max(0, responseEnd - Math.max(startTime, coveredUntil));
    coveredUntil = Math.max(coveredUntil, responseEnd);
  }
  interaction.end = Math.max(interaction.end, coveredUntil);
  interaction.duration = interaction.end - interaction.start;
  interaction.processing = interaction.duration - interaction.roundtrip;
  return interaction;
}

export default interactions;
