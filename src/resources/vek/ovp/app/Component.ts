import "../library";
import "vek/ui/core/mvc/View";
import "vek/ui/core/routing/Router";
import "vek/ui/model/odata/AnnotationHelper";
import failurePage from "vek/m/helpers/failurePage";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ComponentContainer from "vek/ui/core/ComponentContainer";
import type ComponentMetadata from "vek/ui/core/ComponentMetadata";
import type Control from "vek/ui/core/Control";
import type View from "vek/ui/core/mvc/View";
import UIComponent from "vek/ui/core/UIComponent";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import log from "vek.util.log";
import measure from "vek.util.measure";
import script from "vek.util.script";
import getText from "../getText";
import DashboardLayoutUtil from "../ui/DashboardLayoutUtil";
import type { PageConfiguration } from "./configuration";

interface Component extends Declared<typeof Component> {
  _bHasStarted?: boolean;
}

/** An overview page. An app derives from it, and describes its cards in the manifest entry "vek.ovp". */
const Component = defineClass("vek.ovp.app.Component").extends(
  UIComponent,
  {
    library: "vek.ovp.app",
    version: "1.42.9",
    dependencies: { libs: ["vek.m", "vek.ui.comp", "vek.uxap"] },
    config: { fullWidth: true, hideLightBackground: true },
    // The navigation handler needs a router.
    routing: { config: { routerClass: "vek.ui.core.routing.Router" }, targets: {}, routes: [] },
    properties: {
      /** Holds the easy-scan layout. */
      cardContainerFragment: { type: "string", defaultValue: "vek.ovp.app.CardContainer" },
      /** Only on a dashboard. */
      dashboardLayoutUtil: { type: "object" },
    },
  },
  {
    /** The entries "vek.ovp" of the app's classes, each laid over its ancestors'. A new record each time. */
    getOvpConfig(): PageConfiguration {
      const entries: PageConfiguration[] = [];
      let metadata: ComponentMetadata | undefined = this.getMetadata();
      for (; metadata && metadata.getComponentName() !== "vek.ovp.app"; metadata = metadata._getComponentParent()) {
        entries.unshift(metadata.getManifestEntry("vek.ovp") ?? {});
      }
      // They are copies already.
      const [first = {}, ...others] = entries;
      return script.deepExtend(first, ...others);
    },

    /** The page is built once the component has a container and the global filter's service is known. */
    setContainer<This extends UIComponent>(this: This, container?: ComponentContainer): This {
      UIComponent.prototype.setContainer.call(this, container);
      if (container) (this as unknown as Component)._start();
      return this;
    },

    _start(): void {
      const configuration = this.getOvpConfig();
      const model = this._getFilterModel(configuration);
      if (!model || this._bHasStarted) return;
      this._bHasStarted = true;
      const show = (create: () => Control) => {
        if (this.bIsDestroyed) return;
        this.destroyAggregation("rootControl");
        this.setAggregation("rootControl", this.runAsOwner(create));
        this.oContainer?.invalidate();
      };
      const tellFailure = (error?: Error) => {
        log.error(`The overview page could not be created: ${error?.stack ?? error?.message ?? error}`);
        show(() => failurePage(getText("pageFailed"), () => model.refreshMetadata()));
      };
      const meta = model.getMetaModel();
      meta
        .loaded()
        .catch((error?: Error) => {
          tellFailure(error);
          return meta._pArrived;
        })
        .then(() => show(() => this.createXMLView(configuration)))
        .catch(tellFailure);
    },

    createXMLView(configuration: PageConfiguration): View {
      measure.start("ovp:AppCreateContent", "OVP app Component createContent", "ovp");
      this._addModelsMeasurements();
      this.getRouter()?.initialize();

      const ui = new JSONModel(this._describePage(configuration));
      if (configuration.containerLayout === "dashboard") this.setDashboardLayoutUtil(new DashboardLayoutUtil(ui));
      const model = this._getFilterModel(configuration) as ODataModel;
      this.setModel(ui, "ui").setModel(model);

      const meta = model.getMetaModel();
      const filterTypePath = this._getFilterType(configuration)?.$path;
      const bindingContexts = {
        ui: ui.createBindingContext("/"),
        meta: filterTypePath && meta.createBindingContext(filterTypePath),
      };
      const preprocessors = { xml: { bindingContexts, models: { ui, meta } } };
      const view = vek.ui.view({ type: "XML", viewName: "vek.ovp.app.Main", height: "100%", preprocessors });
      measure.end("ovp:AppCreateContent");
      return view;
    },

    /** The data of the model "ui". */
    _describePage(configuration: PageConfiguration): object {
      const { title, description } = this.getManifestEntry("vek.app") ?? {};
      const icon: string | undefined = this.getManifestEntry("vek.ui")?.icons?.icon;
      const baseUrl = vek.util.getModulePath(this.getMetadata().getComponentName());
      const cards = Object.entries(configuration.cards ?? {})
        .flatMap(([id, card]) => (card ? { ...card, settings: card.settings ?? {}, id } : []))
        .sort((a, b) => (a.id < b.id ? -1 : 1));
      const isDashboard = configuration.containerLayout === "dashboard";
      return {
        ...configuration,
        smartVariantRequired: configuration.smartVariantRequired ?? true,
        enableLiveFilter: configuration.enableLiveFilter ?? true,
        ...{ title, description, baseUrl, cards },
        ...(icon && { icon: icon.includes("vek-icon") || icon.startsWith("/") ? icon : `${baseUrl}/${icon}` }),
        cardContainerFragment: isDashboard ? "vek.ovp.app.DashboardCardContainer" : this.getCardContainerFragment(),
      };
    },

    _getFilterModel({ globalFilterModel }: PageConfiguration): ODataModel | undefined {
      return this.getModel(globalFilterModel || undefined) as ODataModel | undefined;
    },

    _getFilterType(configuration: PageConfiguration) {
      const meta = this._getFilterModel(configuration)?.getMetaModel();
      const name = configuration.globalFilterEntityType;
      return name ? meta?.getODataEntityType(`${meta.getODataEntityContainer()?.namespace}.${name}`) : undefined;
    },

    _addModelsMeasurements(): void {
      for (const [name, model] of Object.entries(this.oModels)) this._addModelMeasurements(model as ODataModel, name);
    },

    _addModelMeasurements(model: ODataModel, name: string): void {
      const meta = model.getMetaModel?.();
      if (!meta?.loaded) return;
      const end = () => measure.end(`ovp:ModelLoading-${name}`);
      measure.start(`ovp:ModelLoading-${name}`, "Component createContent -> MetaData loaded", "ovp");
      meta.loaded().then(end, end);
      const idOf = (event: { getParameter(name: string): unknown }) =>
        `ovp:ModelBatchCall-${name}:${event.getParameter("ID")}`;
      model.attachEvent("batchRequestSent", (event) =>
        measure.start(idOf(event), "BatchRequestSent -> BatchRequestCompleted", "ovp"),
      );
      model.attachEvent("batchRequestCompleted", (event) => measure.end(idOf(event)));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.app.Component": Component;
  }
}

export default Component;
