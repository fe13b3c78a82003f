/*
 * Builds a view's content from a JSON definition, which is loaded by name or taken from the
 * settings. `initViewSettings` must have stored the definition in `_oJSONView` before the
 * controller's name can be asked for. Once the controller is connected, the content's records are
 * applied as settings, while preprocessors turn their local ids, associations and handler names
 * into what the controls need.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import settingInfo from "vek/ui/base/settingInfo";
import script from "vek.util.script";
import addResourceModel, { type BundleKeys } from "./addResourceModel";
import type Controller from "./Controller";
import View, { type ViewSettings } from "./View";

interface Definition extends BundleKeys {
  controllerName?: string;
  /** Settings records, each with its class under `Type`. */
  content?: unknown;
}

interface JSONView extends Declared<typeof viewClass> {
  _oJSONView: Definition;
}

const viewClass = defineClass("vek.ui.core.mvc.JSONView").extends(
  View,
  { library: "vek.ui.core" },
  {
    renderer: "vek.ui.core.mvc.ViewRenderer",

    initViewSettings(settings: ViewSettings): unknown {
      View._checkSource(settings);
      const { viewName, viewContent, async } = settings;
      let loading: Promise<void> | undefined;
      if (viewName) {
        loading = this._loadTemplate(viewName, { async });
      } else {
        this.mProperties.viewContent = viewContent;
        this._oJSONView = readContent(viewContent);
      }
      // Reads the stored definition, so it has to wait for the loading. If content was given,
      // `loading` is undefined and an asynchronous view goes on at once.
      const addTexts = () => addResourceModel(this, this._oJSONView);
      return async ? Promise.resolve(loading).then(addTexts) : addTexts();
    },

    // Without `async` the definition is stored on return; otherwise it is stored when the promise
    // is fulfilled.
    _loadTemplate(viewName: string, options?: { async?: boolean }): Promise<void> | undefined {
      const name = vek.util.getResourceName(viewName, ".view.json");
      const keep = (definition: Definition) => {
        this._oJSONView = definition;
      };
      if (options?.async) return vek.util.loadResource<Definition>(name, { ...options, async: true }).then(keep);
      keep(vek.util.loadResource(name));
      return undefined;
    },

    getControllerName(): string | undefined {
      return this._oJSONView.controllerName;
    },

    onControllerConnected(controller?: Controller): void {
      const view = this;
      // A copy, since reading changes the records and the definition may serve other views too.
      const content = script.deepCopy(this._oJSONView.content);
      ManagedObject.runWithPreprocessors(() => this.applySettings({ content }, controller), {
        id: (id) => this.createId(id),
        settings(settings) {
          const known = this.getMetadata().getJSONKeys();
          for (const [name, value] of Object.entries(settings)) {
            // Strings alone are translated. A handler that the content already gives as a function
            // or list stays as it is.
            const kind = typeof value === "string" && known[name]?._iKind;
            // In a view with the id "v1", "name" becomes "v1--name", matching the ids given to the
            // controls; an id that already has the prefix is kept.
            if (kind === settingInfo.Kind.SINGLE_ASSOCIATION) settings[name] = view.createId(value);
            if (kind !== settingInfo.Kind.EVENT) continue;
            const handler = View._resolveEventHandler(value, controller);
            // Pairs the function with the controller as its listener. A name that can't be
            // resolved leaves the setting undefined.
            settings[name] = handler && [handler, controller];
          }
          // Comes last, so customized values override the ones above and aren't translated
          // themselves.
          view._fnSettingsPreprocessor?.(settings);
        },
      });
    },
  },
);

/** A view written as JSON. */
const JSONView = Object.assign(viewClass, { _sType: "JSON", asyncSupport: true });

/**
 * An object is kept by reference. Malformed text already fails in `JSON.parse`; the check after it
 * refuses valid text with an empty value, such as "null".
 */
function readContent(content: unknown): Definition {
  if (typeof content === "object") return content as Definition;
  if (typeof content !== "string") {
    throw new Error(`viewContent must be a JSON string or object, but is a ${typeof content}`);
  }
  const parsed = JSON.parse(content);
  if (!parsed) throw new Error(`error when parsing viewContent: ${content}`);
  return parsed;
}

declare global {
  interface VekTypes {
    "vek.ui.core.mvc.JSONView": JSONView;
  }
  interface VekUi {
    jsonview(id: string | ViewSettings, settings?: string | ViewSettings): JSONView;
  }
}

vek.ui.jsonview = (id, settings) => vek.ui.view(id, settings, "JSON");

export default JSONView;
