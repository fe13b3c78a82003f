// The last thing that the bootstrap file runs. It also decides what that file carries: all that this module needs.
import replaceRefusedStorages from "vek/ui/util/replaceRefusedStorages";
import "vek.util.global";
import "vek.util.act";
import "vek.util.mobile";
import "vek.util.sjax";
import "vek.util.storage";
import "vek.util.trace";
import encoder from "vek.util.encoder";
import Configuration from "../Configuration";
import "../Control";
import Core from "../Core";
import "../library";
import preloader from "../libraries/preloader";
import printing from "../printing";
import writtenStyles from "../rendering/writtenStyles";
import application from "./application";

const { libs, preload } = Configuration.current;
const libraries = ["vek.ui.core", ...libs].filter(Boolean);
const isParsing = () => document.readyState === "loading";

function initWhenParsed(): void {
  if (isParsing()) document.addEventListener("DOMContentLoaded", () => Core.init());
  else Core.init();
}

function start(): void {
  Core.boot();
  initWhenParsed();
}

async function startLater(): Promise<void> {
  await Core.loadLibraries(libraries, { preloadOnly: true });
  Core.boot();
  await application.prepare();
  initWhenParsed();
}

/** A page opened as a file may not make requests, and a request would not use what a page has fetched ahead. */
const needsScriptTags = () =>
  location.protocol === "file:" || document.querySelector('link[rel=preload][href$="/library-preload.js"]') !== null;

/** Written script tags run before the page's next script, and so do those written when one of them has loaded. */
function writeBundles([library, ...rest]: string[], written = new Set<string>()): void {
  if (library === undefined) start();
  else if (written.has(library)) writeBundles(rest, written);
  else {
    const url = vek.util.getModulePath(`${library}.library-preload`, ".js");
    const done = new AbortController();
    const next = ({ target }: Event) => {
      if ((target as Element).getAttribute?.("src") !== url) return;
      done.abort();
      writeBundles([...preloader.dependenciesOf(library), ...rest], written.add(library));
    };
    for (const type of ["load", "error"]) document.addEventListener(type, next, { capture: true, signal: done.signal });
    document.write(`<script src="${encoder.encodeHTML(url)}"></script>`);
  }
}

replaceRefusedStorages();
printing.start();
writtenStyles.start();
const tag = document.currentScript as HTMLScriptElement | null;
if (preload === "async") startLater().catch(reportError);
else if (preload === "sync" && needsScriptTags() && isParsing() && !tag?.async) writeBundles(libraries);
else start();
