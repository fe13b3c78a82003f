/*
 * Turns a table of target options into linked `Target` objects and relays their events. The
 * constructor settles the mode first, then copies the display methods of the matching variant onto
 * the instance, registers every target and finally links the parents. A display in either variant
 * first decides whose title counts, through `_attachTitleChanged`, and then looks up each name in
 * `_mTargets`. `_oTitleTarget` is thus shared between the displays and the title listeners made in
 * `_register`.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import EventProvider from "vek/ui/base/EventProvider";
import eventAccessors from "vek/ui/model/eventAccessors";
import log from "vek.util.log";
import asyncVariant from "./async/Targets";
import isAsyncRouting from "./isAsyncRouting";
import syncVariant from "./sync/Targets";
import Target from "./Target";
import type { TargetOptions, VariantOperation } from "./types";
import type Views from "./Views";

export interface TargetsSettings {
  views: Views;
  /** The defaults of all targets. */
  config?: TargetOptions;
  targets?: Record<string, TargetOptions>;
}

interface Targets extends Declared<typeof Targets> {
  _oViews: Views;
  _oConfig: TargetOptions;
  _mTargets: Map<string, Target>;
  _oTitleTarget?: Target;
  _bAsync: boolean;
  display: VariantOperation;
  _display: VariantOperation;
  _displaySingleTarget: VariantOperation;
}

/** The targets of an app by name. They can be displayed without a change of the address. */
const Targets = defineClass("vek.ui.core.routing.Targets").extends(
  EventProvider,
  {},
  {
    constructor: function (this: Targets, { views, config = {}, targets = {} }: TargetsSettings) {
      EventProvider.call(this);
      this._oViews = views;
      this._bAsync = isAsyncRouting(config.async, "Targets");
      this._oConfig = { ...config, _async: this._bAsync };
      this._mTargets = new Map();
      // The variant's methods become the instance's own properties, so they win over methods of
      // the same name on a prototype, a subclass's included.
      Object.assign(this, this._bAsync ? asyncVariant : syncVariant);
      this._prepare();
      for (const [name, options] of Object.entries(targets)) this._register(name, options);
      // Needs a pass of its own, because a target may name a parent that comes later in the table.
      for (const target of this._mTargets.values()) this._linkParent(target);
    },

    ...eventAccessors({ Display: "display", TitleChanged: "titleChanged" }),

    getViews(): Views {
      return this._oViews;
    },

    getTarget(name: string): Target | undefined {
      return this._mTargets.get(name);
    },

    destroy(): void {
      for (const target of this._mTargets.values()) target.destroy();
      this._mTargets.clear();
      EventProvider.prototype.destroy.call(this);
    },

    /** For subclasses: runs before the first target is made. */
    _prepare(): void {},

    _constructTarget(options: TargetOptions): Target {
      return new Target(options, this._oViews);
    },

    /** A component's root view exists only after its router. */
    _setRootViewId(id: string): void {
      for (const { _oOptions: options } of this._mTargets.values()) options.rootView ??= id;
    },

    _register(name: string, options: TargetOptions): void {
      // Later spreads win: a target's own options beat the defaults, and its key in the table
      // beats a `name` in either.
      const target = this._constructTarget({ ...this._oConfig, ...options, name });
      target.attachDisplay((event: VekEvent) => this.fireDisplay({ name, ...event.getParameters() }));
      target.attachTitleChanged((event: VekEvent) => {
        if (target === this._oTitleTarget) this.fireTitleChanged(event.getParameters());
      });
      this._mTargets.set(name, target);
    },

    _linkParent(target: Target): void {
      const { name, parent: parentName } = target._oOptions;
      if (!parentName) return;
      const parent = this.getTarget(parentName);
      let ancestor = parent;
      // Climbs from the parent until the top or the target itself. If A names B and B names A, A
      // is linked first, as B has no parent yet; for B the climb goes from A to B, and that link
      // is refused. This keeps the chains free of loops, on which `withTitle` relies to come to an
      // end.
      while (ancestor && ancestor !== target) ancestor = ancestor._oParent;
      if (parent && !ancestor) target._oParent = parent;
      else log.error(`The target '${name}' has a parent '${parentName}' that does not exist or lies inside it`);
    },

    /** The title is that of the named target, or else of the first displayed one that has a title, itself or above it. */
    _attachTitleChanged(names: string | string[], titleTarget?: string): void {
      const withTitle = (target?: Target): Target | undefined =>
        !target || target._oOptions.title ? target : withTitle(target._oParent);
      // A given `titleTarget` replaces the names altogether. If neither it nor a parent of it has
      // a title, this becomes undefined, and no title event is passed on until another display
      // finds one.
      this._oTitleTarget = [titleTarget ?? names]
        .flat()
        .map((name) => withTitle(this.getTarget(name)))
        .find(Boolean);
    },

    _reportMissing(name: string): string {
      const message = `The target with the name "${name}" does not exist!`;
      log.error(message);
      return message;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.routing.Targets": Targets;
  }
}

export default Targets;
