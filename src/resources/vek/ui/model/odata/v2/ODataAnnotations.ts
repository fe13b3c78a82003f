import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import Configuration from "vek/ui/core/Configuration";
import Lifetime from "vek/ui/util/Lifetime";
import Retries from "vek/ui/util/Retries";
import log from "vek.util.log";
import eventAccessors from "../../eventAccessors";
import parseAnswer from "../../parseAnswer";
import type { Values } from "../../types";
import AnnotationParser, { type Annotations } from "../AnnotationParser";
import headerOf from "../client/headerOf";
import type { Failure, HeaderMap, ODataResponse } from "../client/records";
import loadDocument from "../metadata/loadDocument";
import type ODataMetadata from "../ODataMetadata";

/** A document on its way: each step adds a member. */
export interface Source {
  type: "url" | "xml";
  /** The address, or the text. */
  data: string;
  xml?: string;
  lastModified?: Date;
  document?: Document;
  annotations?: Annotations;
}

export type Sources = string | Source | (string | Source)[];
export type Outcomes = unknown[] & { annotations: Annotations };

interface Settings {
  source?: Sources;
  /** Leaves out the annotations inside `$metadata`. */
  skipMetadata?: boolean;
  headers?: HeaderMap;
  /** Sources that are added together count as loaded if one of them is. */
  combineEvents?: boolean;
}

interface ODataAnnotations extends Declared<typeof ODataAnnotations> {
  _oMetadata: ODataMetadata;
  _mAnnotations: Annotations;
  _mHeaders: HeaderMap;
  _bCombineEvents: boolean;
  _pLoaded: Promise<Outcomes>;
  /** Fulfilled when the source that was added last is merged or has failed. */
  _pMerged: Promise<unknown>;
  /** By address, in the order in which they were named first: whether the document could not be loaded. */
  _oMissing: Map<string, boolean>;
  _oLifetime: Lifetime;
  _oRetries: Retries;
}

/** In milliseconds. */
const FIRST_PAUSE = 1000;
/** The statuses of an address that has nothing. */
const NOT_THERE = [404, 410];

const NESTED = ["propertyAnnotations", "EntityContainer", "annotationReferences"];

/** How a whole one ends. A logon page can come in its place, or half of it. */
const END = /<\/([\w-]+:)?Edmx\s*>\s*$/;
/** What each service has told, by what it was asked. It lasts as long as the metadata, which all models of a service share. */
const known = new WeakMap<ODataMetadata, Map<string, ODataResponse>>();

/** Loads a service's annotation documents side by side, and merges them in the order in which they were named. */
const ODataAnnotations = defineClass("vek.ui.model.odata.v2.ODataAnnotations").extends(
  EventProvider,
  {},
  {
    constructor: function (this: ODataAnnotations, metadata: ODataMetadata, settings: Settings = {}) {
      EventProvider.call(this);
      this._oMetadata = metadata;
      this._mAnnotations = {};
      this._mHeaders = { ...settings.headers };
      this._bCombineEvents = !!settings.combineEvents;
      this._pMerged = metadata.loaded();
      this._oMissing = new Map();
      this._oLifetime = new Lifetime();
      this._oRetries = new Retries(this._oLifetime, () => this._askAgain(), FIRST_PAUSE);
      const readOwn = (): Source => ({ type: "xml", data: metadata.sMetadataBody as string });
      const own = settings.skipMetadata ? [] : [metadata.loaded().then(readOwn)];
      this._pLoaded = add(this, [...own, ...[settings.source || []].flat()]);
    },

    ...eventAccessors({ SomeLoaded: "someLoaded", AllFailed: "allFailed" }),

    /** Of the sources that were given at construction. */
    loaded(): Promise<Outcomes> {
      return this._pLoaded;
    },

    getData(): Annotations {
      return this._mAnnotations;
    },

    getHeaders(): HeaderMap {
      return { ...this._mHeaders };
    },

    setHeaders(headers?: HeaderMap): void {
      this._mHeaders = { ...headers };
    },

    /** A text is an address. */
    addSource(sources?: Sources): Promise<Outcomes> {
      return add(this, [sources || []].flat());
    },

    /** Whether something is still missing that may say which fields are closed. */
    isIncomplete(): boolean {
      return [...this._oMissing.values()].includes(true);
    },

    async _loadUrl(source: Source): Promise<Source> {
      const { data: url } = source;
      const { body, headers } = await read(this, url).catch(({ response }: Failure) => {
        this._oMissing.set(url, !NOT_THERE.includes(Number(response?.statusCode)));
        if (this._oMissing.get(url)) this._oRetries.begin();
        throw Object.assign(new Error(`Could not load annotation URL: "${source.data}"`), { source });
      });
      this._oMissing.set(url, false);
      if (!this.isIncomplete()) this._oRetries.end();
      return Object.assign(source, { xml: body, lastModified: new Date(headerOf("Last-Modified", headers) ?? 0) });
    },

    /** Those that were named behind what is missing are read again, too: they have the last word. */
    _askAgain(): void {
      const urls = [...this._oMissing.keys()];
      const first = urls.findIndex((one) => this._oMissing.get(one));
      // The log tells of each failure.
      if (first >= 0) this.addSource(urls.slice(first)).catch(() => {});
    },

    destroy(): void {
      this._oLifetime.end();
      EventProvider.prototype.destroy.call(this);
    },

    async _parseSourceXML(source: Source): Promise<Source> {
      if (typeof DOMParser === "undefined") {
        const message = "The browser does not support XML parsing. Annotations are not available.";
        throw Object.assign(new Error(message), { source });
      }
      const document = parseAnswer(source.xml ?? "");
      if (!document.parseError.errorCode) return Object.assign(source, { document });
      throw Object.assign(new Error("There were errors parsing the XML."), { source: { ...source, document } });
    },

    async _parseSource(source: Source): Promise<Source> {
      return Object.assign(source, {
        annotations: AnnotationParser.parse(this._oMetadata, source.document as Document),
      });
    },

    /** Term by term: a later source's value replaces an earlier one whole. */
    async _mergeSource(source: Source): Promise<Source> {
      const [from, to] = [source.annotations ?? {}, this._mAnnotations];
      for (const target in from) if (!NESTED.includes(target)) copyMember(target, from, to);
      for (const section of NESTED) {
        to[section] ??= {};
        for (const owner in from[section]) {
          to[section][owner] = { ...to[section][owner] };
          for (const member in from[section][owner]) copyMember(member, from[section][owner], to[section][owner]);
        }
      }
      return source;
    },

    /** Waits for all, and settles with their values and reasons in the order of their coming. */
    async _promiseFinally(promises: Promise<unknown>[], someSuffice?: boolean): Promise<Outcomes> {
      const outcomes: unknown[] = [];
      const note = (outcome: unknown) => outcomes.push(outcome);
      for (const promise of promises) promise.then(note, note);
      const failed = (await Promise.allSettled(promises)).filter(({ status }) => status === "rejected").length;
      const result = Object.assign(outcomes, { annotations: this.getData() });
      if (failed && !(someSuffice && failed < promises.length)) throw result;
      return result;
    },
  },
);

function add(loader: ODataAnnotations, sources: (string | Source | Promise<Source>)[]): Promise<Outcomes> {
  const merges = sources.map((given) => {
    const parsing = Promise.all([fetchDocument(loader, given), loader._oMetadata.loaded()]);
    const merge = Promise.allSettled([parsing, loader._pMerged])
      .then(() => parsing)
      .then(([source]) => loader._parseSource(source))
      .then((source) => loader._mergeSource(source));
    loader._pMerged = merge.catch(({ message, source }) => {
      const { line, reason } = source?.document?.parseError ?? {};
      log.error(message, reason && `Line ${line}: ${reason}`, loader.getMetadata().getName());
    });
    return merge;
  });
  const joined = loader._promiseFinally(merges, loader._bCombineEvents);
  if (!merges.length) return joined;
  const report = (result: Outcomes) => {
    if (result.every((outcome) => outcome instanceof Error)) loader.fireAllFailed({ result });
    else loader.fireSomeLoaded({ result });
  };
  joined.then(report, report);
  return joined;
}

/** What has been told before, or a new answer. Another language or other headers make it another question. */
async function read(loader: ODataAnnotations, url: string): Promise<ODataResponse> {
  const { _oMetadata: metadata, _oMissing: asked } = loader;
  const headers = loader.getHeaders();
  const question = JSON.stringify([url, Configuration.current.getLanguageTag(), headers]);
  const answers = known.get(metadata) ?? new Map<string, ODataResponse>();
  known.set(metadata, answers);
  // Whoever names an address again wants to have it read anew.
  const former = asked.has(url) ? undefined : answers.get(question);
  asked.set(url, asked.get(url) ?? false);
  const answer = former ?? (await loadDocument(url, { headers, mimeType: "text/plain" }));
  if (END.test(answer.body ?? "")) answers.set(question, answer);
  return answer;
}

async function fetchDocument(loader: ODataAnnotations, given: string | Source | Promise<Source>): Promise<Source> {
  const source: Source = typeof given === "string" ? { type: "url", data: given } : { ...(await given) };
  if (source.type === "xml") source.xml = source.data;
  else await loader._loadUrl(source);
  return loader._parseSourceXML(source);
}

function copyMember(name: string, from: Values, to: Values): void {
  to[name] = Array.isArray(from[name]) ? [...from[name]] : { ...to[name], ...from[name] };
}

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v2.ODataAnnotations": ODataAnnotations;
  }
}

export default ODataAnnotations;
