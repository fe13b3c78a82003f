import "../../library";
import "../AnnotationHelper";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type View from "vek/ui/core/mvc/View";
import "vek/ui/core/mvc/View";
import UIComponent from "vek/ui/core/UIComponent";
import Device from "vek/ui/Device";
import JSONModel from "vek/ui/model/json/JSONModel";
import type Model from "vek/ui/model/Model";
import ResourceModel from "vek/ui/model/resource/ResourceModel";
import script from "vek.util.script";
import type { CardSettings } from "../../app/configuration";
import type { CardLayout, TemplateSettings } from "../annotations/vocabulary";
import type Card from "./Card.controller";
import cardType from "./cardType";
import type { CardData } from "./componentData";
import layoutDefaults from "./layoutDefaults";

interface Component extends Declared<typeof Component> {
  _oLibraryTexts?: Model;
  _sDensityClass?: string;
}

const DENSITY_CLASSES = ["vekUiSizeCozy", "vekUiSizeCompact"];

/**
 * The base of all cards. A card type declares properties, whose defaults lie under the card's settings, and names a
 * controller that extends the generic one. It leaves `createContent`, `getPreprocessors` and the view as they are.
 */
const Component = defineClass("vek.ovp.cards.generic.Component").extends(
  UIComponent,
  {
    ...cardType(),
    properties: {
      contentFragment: { type: "string" },
      /** Shown in the header, below its texts. */
      headerExtensionFragment: { type: "string" },
      /** "Middle" is below the header, "Right" beside it. */
      contentPosition: { type: "string", defaultValue: "Middle" },
      footerFragment: { type: "string" },
      /** Of two terms with a comma between them, the second is for the quick views of a stack. */
      identificationAnnotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.Identification" },
      selectionAnnotationPath: { type: "string" },
      filters: { type: "object" },
      /** Whether the card reads only the properties that it shows. */
      addODataSelect: { type: "boolean", defaultValue: false },
    },
  },
  {
    createContent(): View {
      const { model, i18n, mainComponent }: CardData = this.getComponentData();
      const texts = mainComponent ? mainComponent._getOvplibResourceBundle() : this.getOvplibResourceBundle();
      const preprocessors = this.getPreprocessors(texts);
      const view = vek.ui.view({ type: "XML", viewName: "vek.ovp.cards.generic.Card", preprocessors });
      view.setModel(preprocessors.xml.ovpCardProperties, "ovpCardProperties").setModel(texts, "ovplibResourceBundle");
      view.setModel(i18n, "@i18n").setModel(model);
      view.getController<Card>()?._onModelsSet();
      return view;
    },

    getPreprocessors(texts?: Model): { xml: TemplateSettings } {
      const { settings, model, appComponent }: CardData = this.getComponentData();
      if (settings.description && !settings.subTitle) settings.subTitle = settings.description as string;
      const metaModel = model?.getMetaModel();
      const entitySet = settings.entitySet ? metaModel?.getODataEntitySet(settings.entitySet as string) : undefined;
      if (entitySet === null) throw new Error(`The service has no entity set "${settings.entitySet}"`);
      const entityType = entitySet && metaModel?.getODataEntityType(entitySet.entityType);

      const defaults = { ...this._getCardPropertyDefaults(), densityStyle: this._setCardpropertyDensityAttribute() };
      const layout = this._completeLayoutDefaults(defaults, settings);
      const base = {
        webkitSupport: Device.browser.webkit,
        layoutDetail: layout?.cardLayout.containerLayout ?? "easyscan",
        showDateInRelativeFormat: appComponent?.getModel("ui")?.getProperty("/showDateInRelativeFormat"),
        ...layout,
      };
      // The type, with all its annotations, is the service's own: a copy for each card would take longer than its view.
      const ovpCardProperties = new JSONModel({
        metaModel,
        entityType,
        ...script.deepExtend({}, base, defaults, settings),
      });
      const shared = { ovpCardProperties, dataModel: model, _ovpCache: {} };
      const xml = {
        ...shared,
        bindingContexts: entitySet && {
          entityType: metaModel?.createBindingContext(entityType.$path),
          entitySet: metaModel?.createBindingContext(metaModel.getODataEntitySet(entitySet.name, true)),
        },
        models: {
          device: new JSONModel(Device).setDefaultBindingMode("OneWay"),
          entityType: metaModel,
          entitySet: metaModel,
          ovpMeta: metaModel,
          ovpCardProperties,
          ovplibResourceBundle: texts,
          // Helpers, unlike formatters, get nothing but a context: through this one they reach the settings.
          ovpTemplate: new JSONModel(shared),
        },
      };
      return script.deepExtend({}, this.getCustomPreprocessor(), { xml }) as { xml: TemplateSettings };
    },

    /** A card type's further settings for the view's preprocessors. They replace none of the base's. */
    getCustomPreprocessor(): object | undefined {
      return undefined;
    },

    _getCardPropertyDefaults(): Record<string, unknown> {
      const declared = Object.values(this.getMetadata().getAllProperties());
      return Object.fromEntries(
        declared.flatMap(({ name, defaultValue }) => (defaultValue == null ? [] : [[name, defaultValue]])),
      );
    },

    _completeLayoutDefaults(_defaults: object, settings: CardSettings): { cardLayout: CardLayout } | undefined {
      const cardLayout = layoutDefaults(this.getComponentData(), settings);
      return cardLayout && { cardLayout };
    },

    getOvplibResourceBundle(): Model {
      this._oLibraryTexts ??= new ResourceModel({ bundleUrl: vek.ui.resource("vek.ovp", "messagebundle.properties") });
      return this._oLibraryTexts;
    },

    /** Empty where the page has chosen a density. */
    getContentDensityClass(): string {
      const isChosen = DENSITY_CLASSES.some((name) => document.body.classList.contains(name));
      this._sDensityClass ??= isChosen ? "" : DENSITY_CLASSES[Device.support.touch ? 0 : 1];
      return this._sDensityClass;
    },

    _setCardpropertyDensityAttribute(): "cozy" | "compact" {
      const name = this.getContentDensityClass();
      return name === "vekUiSizeCozy" || (!name && Device.support.touch) ? "cozy" : "compact";
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.cards.generic.Component": Component;
  }
}

export default Component;
