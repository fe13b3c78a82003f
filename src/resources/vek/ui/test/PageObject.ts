import ComponentContainer from "vek/ui/core/ComponentContainer";
import type Element from "vek/ui/core/Element";
import RenderLoop from "vek/ui/core/RenderLoop";
import addressHash from "vek/ui/core/routing/addressHash";
import Lifetime from "vek/ui/util/Lifetime";
import getQUnit from "./getQUnit";
import findControls, { type Search } from "./pageObjects/findControls";
import WaitQueue from "./pageObjects/WaitQueue";

export interface WaitOptions extends Search {
  /** These two get the control if the search names an id, and otherwise the list of those found. */
  check?(found: Element | Element[]): unknown;
  /** The wait goes on while a promise from here is pending. */
  success?(found: Element | Element[]): unknown;
  /** In seconds, for the wait, and again for a promise from `success`. */
  timeout?: number;
  errorMessage?: string;
}

type Members = Record<string, (this: PageObject, ...args: never[]) => unknown>;

export interface PageDefinition {
  /** Holds for each of the page's waits that names no view itself. */
  viewName?: string;
  actions?: Members;
  assertions?: Members;
}

const queue = new WaitQueue();
let app: Lifetime | undefined;

/** What a test does with an app, as steps in one queue that all page objects share. */
export default class PageObject {
  /** What a test gets to arrange, to act and to assert with. */
  static readonly Given = new PageObject();
  static readonly When = new PageObject();
  static readonly Then = new PageObject();

  /** The assertions of the running test. */
  static get assert(): Assert {
    return (getQUnit().config.current as unknown as { assert: Assert }).assert;
  }

  /** Each page becomes a member of Given and When with its actions, and of Then with its assertions. */
  static createPageObjects(pages: Record<string, PageDefinition>): void {
    for (const [name, { viewName, actions, assertions }] of Object.entries(pages)) {
      const pageWith = (members?: Members) => ({ [name]: Object.assign(new PageObject(viewName), members) });
      Object.assign(PageObject.Given, pageWith(actions));
      Object.assign(PageObject.When, pageWith(actions));
      Object.assign(PageObject.Then, pageWith(assertions));
    }
  }

  /** Runs what is queued. */
  static emptyQueue(): Promise<void> {
    return queue.empty();
  }

  /** Drops what is queued. */
  static clearQueue(): void {
    queue.clear();
  }

  constructor(private readonly viewName?: string) {}

  /** Queues a wait for the page to be drawn, for at least one control if the options search any, and for the check. */
  waitFor(given: WaitOptions): this {
    const options = { viewName: this.viewName, ...given };
    const { id, controlType, matchers, viewName, check, success, timeout = 15 } = options;
    const isSearch = Boolean(id || controlType || matchers || viewName);
    const place = viewName ? ` in ${viewName}` : "";
    queue.add({
      timeout,
      errorMessage: options.errorMessage ?? `Waited in vain for ${id ?? controlType ?? "a check"}${place}`,
      explain: () => (isSearch ? explain(options) : []),
      poll: () => {
        if (RenderLoop._sRerenderTimer) return undefined;
        const controls = isSearch ? findControls(options) : [];
        const found = id ? controls[0] : controls;
        if ((isSearch && controls.length === 0) || (check && !check.call(this, found))) return undefined;
        return () => success?.call(this, found);
      },
    });
    return this;
  }

  /**
   * Queues the start of the component of this name, in place of the app that is running.
   * @param hash Where in the app: the page's address gets it, and its own back when the app ends.
   */
  iStartMyApp(name: string, hash = ""): this {
    return this.iTeardownMyApp().waitFor({
      success() {
        const host = document.body.appendChild(document.createElement("div"));
        host.style.height = "100vh";
        app = new Lifetime();
        const former = addressHash.get();
        app.own(() => addressHash.replace(former));
        addressHash.replace(hash);
        app.own(() => host.remove());
        const area = app.own(RenderLoop.createUIArea(host));
        area.addContent(new ComponentContainer({ height: "100%", component: vek.ui.component({ name }) }));
      },
    });
  }

  iTeardownMyApp(): this {
    return this.waitFor({ success: () => app?.end() });
  }
}

/** How near a search has come that was given up. */
function explain({ matchers, ...search }: WaitOptions): string[] {
  if (findControls({ matchers, ...search }).length) return ["It is there, and has not passed the check"];
  const others = matchers ? findControls(search).length : 0;
  return others ? [`${others} are there, and none matches`] : [];
}
