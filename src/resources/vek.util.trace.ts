import Version from "vek.util.Version";
import Device from "vek/ui/Device";
import type { InteractionSource } from "vek/ui/util/interactions";
import page from "vek/ui/util/page";
import headers, { type TraceContext } from "vek/ui/util/trace/headers";
import hookRequests, { type RequestTrace } from "vek/ui/util/trace/hookRequests";
import measure from "vek.util.measure";

interface BrowserEvent {
  type: string;
  originalEvent?: { type: string };
}

const SCROLL_PAUSE = 250;
const PRESSES = ["mousedown", "touchstart", "keydown"];

let pageContext: TraceContext | undefined;

/** Most pages are never traced, and the first random number takes a while. */
function getContext(): TraceContext {
  if (pageContext) return pageContext;
  const rootId = headers.createId();
  pageContext = {
    rootId,
    clientId: headers.createId().slice(-8) + rootId,
    os: `${Device.os.name}_${Device.os.version}`,
    browser: `${Device.browser.name}_${Device.browser.version}`,
  };
  return pageContext;
}

const switches = { interaction: false, statistics: false, passport: false };
let isHooked = false;
let pendingEvent: BrowserEvent | undefined;
/** Of the last interaction; they ride on the next request. */
let statisticsHeaders: Record<string, string> | undefined;
let stepId: string | undefined;
let stepCount = 0;
let endTimer: number | undefined;
let scrollTimer: number | undefined;

/** Measures the user's steps together with the requests that they cause. */
const interaction = {
  setActive: (active: boolean): void => turn("interaction", active),

  getActive: (): boolean => switches.interaction || switches.statistics,

  /** A browser event is about to be delivered. */
  notifyEventStart(event: BrowserEvent): void {
    pendingEvent = interaction.getActive() ? event : undefined;
  },

  /** The pending event has made a control do something, or the app starts. */
  notifyStepStart(source?: InteractionSource, isStartup = false): void {
    if (!interaction.getActive() || !(pendingEvent || isStartup)) return;
    measure.startInteraction(isStartup ? "startup" : (pendingEvent?.originalEvent ?? pendingEvent)?.type, source);
    pendingEvent = undefined;
    const last = measure.getAllInteractionMeasurements().at(-1);
    if (switches.statistics && last?.requests.length)
      statisticsHeaders = headers.statistics(last, stepId, getContext());
  },

  notifyStepEnd(): void {
    if (!interaction.getActive()) return;
    clearTimeout(endTimer);
    endTimer = window.setTimeout(() => measure.endInteraction(), 1);
  },

  /** A new press ends the interaction before it. */
  notifyEventEnd(): void {
    if (PRESSES.includes(pendingEvent?.type ?? "")) measure.endInteraction(true);
  },

  /** A burst of scroll events is one step, which starts when they have stopped. */
  notifyScrollEvent(event: BrowserEvent): void {
    if (!interaction.getActive()) return;
    if (scrollTimer === undefined) interaction.notifyEventStart(event);
    clearTimeout(scrollTimer);
    scrollTimer = window.setTimeout(() => {
      scrollTimer = undefined;
      interaction.notifyStepStart();
    }, SCROLL_PAUSE);
  },

  setStepComponent(name: string): void {
    const current = measure.getPendingInteractionMeasurement();
    if (current && name && interaction.getActive()) current.component = name;
  },
};

/** Front-end statistics: reports each interaction to the back end, in headers of the next one's first request. */
const fesr = {
  setActive: (active: boolean): void => turn("statistics", active),

  getActive: (): boolean => switches.statistics,

  addBusyDuration(duration: number): void {
    const current = measure.getPendingInteractionMeasurement();
    if (current) current.busyDuration += duration;
  },
};

/** The end-to-end trace on its own. */
const passport = { setActive: (active: boolean): void => turn("passport", active) };

function turn(name: keyof typeof switches, active: boolean): void {
  switches[name] = active;
  if (!active || isHooked) return;
  isHooked = true;
  hookRequests(traceRequest);
  for (const type of ["scroll", "mousewheel"]) addEventListener(type, interaction.notifyScrollEvent, { passive: true });
}

function traceRequest(): RequestTrace {
  const current = interaction.getActive() ? measure.getPendingInteractionMeasurement() : undefined;
  const id = headers.createId();
  const { rootId } = getContext();
  if (!switches.statistics) {
    return {
      interaction: current,
      headers: switches.passport ? { "VEK-PASSPORT": headers.passport("low", rootId, id) } : {},
    };
  }

  const statistics = statisticsHeaders;
  statisticsHeaders = undefined;
  if (statistics) stepCount++;
  if (statistics || !stepId) stepId = id;
  const { component = "", appVersion, trigger, event } = current ?? {};
  const version = appVersion ? Version(appVersion) : undefined;
  const suffix = version ? `@${version.getMajor()}.${version.getMinor()}.${version.getPatch()}` : "";
  const value = headers.passport("medium", rootId, id, component + suffix, `${trigger}_${event}_${stepCount}`);
  return { interaction: current, headers: { ...statistics, "VEK-PASSPORT": value } };
}

/** The URL's word counts before the page's. */
function areStatisticsWanted(): boolean {
  const inUrl = /[?&]vek-ui-(?:xx-)?fesr=(true|x|X|false)(?:&|$)/.exec(page.query)?.[1];
  return inUrl ? inUrl !== "false" : document.querySelector('meta[name="vek-ui-fesr"][content="true"]') !== null;
}

const trace = { interaction, fesr, passport };

type Trace = typeof trace;

declare global {
  interface VekUtil extends Trace {}
}

Object.assign(vek.util, trace);
fesr.setActive(areStatisticsWanted());
interaction.notifyStepStart(undefined, true);

export default trace;
