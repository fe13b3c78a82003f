import Link from "vek/m/Link";
import type Text from "vek/m/Text";
import type Title from "vek/m/Title";
import BindingParser from "vek/ui/base/BindingParser";
import type { BindingInfo } from "vek/ui/base/bindingInfo";
import type Control from "vek/ui/core/Control";
import type UIComponent from "vek/ui/core/UIComponent";
import type Context from "vek/ui/model/Context";
import type ListBinding from "vek/ui/model/ListBinding";
import type { EntitySet, EntityType } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import script from "vek.util.script";
import type { CardSettings } from "../../app/configuration";
import getText from "../../getText";
import CustomData from "../../ui/CustomData";
import ObjectStream from "../../ui/ObjectStream";
import AnnotationHelper from "../AnnotationHelper";
import lookup from "../annotations/lookup";
import type { FilterRecord } from "../annotations/vocabulary";
import activates from "../generic/activates";
import type { CardData } from "../generic/componentData";
import extendCard from "../generic/extendCard";
import type { ItemsState } from "../generic/ItemsWatch";
import createPlaceHolder from "./createPlaceHolder";
import StreamCard, { type CardMaker } from "./StreamCard";

const QUICK_VIEW = "vek.ovp.cards.quickview";

export default extendCard({
  oObjectStream: undefined as ObjectStream | undefined,

  onInit(): void {
    const content = this.byId<Control>("stackContent");
    content?.attachBrowserEvent("click", () => this.openStack());
    content?.addEventDelegate({ onkeydown: (event: ControlEvent) => activates(event) && this.openStack() });
  },

  /** The stream stays when the card is drawn again: it may be open, and it has its records. */
  onAfterRendering(): void {
    if (this.oObjectStream) return;
    try {
      this.oObjectStream = this._createStream(this._createCardMaker());
    } catch (error) {
      log.error((error as Error).message);
      this.setErrorState();
      return;
    }
    this.oObjectStream.setModel(this.getModel());
    this._followItems();
  },

  /** @throws If the settings contradict each other or the service. */
  _createCardMaker(): CardMaker {
    const card = this._getProperties();
    const { objectStreamCardsNavigationProperty: link, objectStreamCardsTemplate: name = "", entityType } = card;
    if ((name === QUICK_VIEW) === Boolean(link)) {
      const rule = link ? `cannot be '${QUICK_VIEW}'` : `must be '${QUICK_VIEW}'`;
      throw new Error(
        `objectStreamCardsTemplate ${rule} when objectStreamCardsNavigationProperty is ${link ? "" : "not "}provided`,
      );
    }
    const own = () => script.deepCopy(card.objectStreamCardsSettings ?? {});
    if (!link) {
      const settings = {
        title: entityType[`${lookup.UI}.HeaderInfo`]?.TypeName?.String ?? entityType.name,
        entitySet: card.entitySet,
        identificationAnnotationPath: card.identificationAnnotationPath?.split(",")[1]?.trim(),
      };
      return { isTiedToRecord: false, create: () => this._createCard(name, script.extend(own(), settings)) };
    }

    const pairs = this._determineFilterPropertyId(this.getModel() as ODataModel, this.getEntitySet(), entityType, link);
    const entitySet = card.metaModel.getODataAssociationSetEnd(entityType, link)?.entitySet;
    if (!pairs.length || !entitySet)
      throw new Error(`"${link}" is no navigation property with a referential constraint`);
    const create = (record: Context) => {
      const settings: CardSettings & { filters?: FilterRecord[] } = own();
      const ofRecord = pairs.map(({ foreignKey, key }): FilterRecord => {
        return { path: foreignKey, operator: "EQ", value1: record.getProperty(key), isFixed: true };
      });
      return this._createCard(name, { ...settings, entitySet, filters: [...ofRecord, ...(settings.filters ?? [])] });
    };
    return { isTiedToRecord: true, create };
  },

  /** The properties that refer to a record, each with the record's own. */
  _determineFilterPropertyId(
    model: ODataModel,
    _entitySet: EntitySet | undefined,
    entityType: EntityType,
    navigationName: string,
  ): { foreignKey: string; key: string }[] {
    const relationship = entityType.navigationProperty?.find(({ name }) => name === navigationName)?.relationship ?? "";
    const association = AnnotationHelper.getAssociationObject(model, relationship, entityType.namespace);
    const { dependent, principal } = association?.referentialConstraint ?? {};
    const keys: { name: string }[] = principal?.propertyRef ?? [];
    return keys.map(({ name }, index) => ({ foreignKey: dependent.propertyRef[index].name, key: name }));
  },

  /** One that cannot be made says so in its place, and leaves the stream whole. */
  _createCard(name: string, settings: CardSettings): UIComponent {
    const { model, i18n, appComponent, mainComponent, globalFilter } = this._getCardData();
    const componentData: CardData = { model, i18n, settings, appComponent, mainComponent, globalFilter };
    try {
      // A view takes its context from its component only if they have the same model.
      return vek.ui.component<UIComponent>({ name, componentData }).setModel(model);
    } catch (error) {
      log.error(`A card of the stack "${this._getProperties().title}" could not be created`, error);
      const failed = { i18n, settings: { title: settings.title, state: "Error" } };
      return vek.ui.component<UIComponent>({ name: "vek.ovp.cards.loading", componentData: failed });
    }
  },

  _createStream(maker: CardMaker): ObjectStream {
    const terms = this._getProperties().annotationPath?.split(",") ?? [];
    const text = AnnotationHelper.formatItems(this._createTemplate(), this.getEntitySet() as EntitySet, ...terms);
    const factory = (id: string) => Object.assign(new StreamCard(id), { maker });
    const title = this.byId<Title>("ovpCardTitle")?.getText() ?? "";
    const link = new Link({ subtle: true, press: () => this.handleObjectStreamTitlePressed() }).setText(title);
    CustomData.addTo(link.addStyleClass("vekOvpObjectStreamHeader"), { "aria-label": title });
    const stream = new ObjectStream({ title: link });
    stream.bindAggregation("content", { ...(BindingParser.complexParser(text) as BindingInfo), factory });

    const [app] = maker.isTiedToRecord ? [] : this.getEntityNavigationEntries();
    if (!app) return stream;
    const placeHolder = this._createPlaceHolder(title, app.label ?? app.semanticObject ?? "");
    return stream.setPlaceHolder(placeHolder.attachBrowserEvent("click", () => this.doNavigation()));
  },

  _createPlaceHolder: createPlaceHolder,

  getCardItemsBinding(): ListBinding | undefined {
    return this.oObjectStream?.getBinding<ListBinding>("content");
  },

  /** The numbers say by themselves that the stack is empty. */
  _showItemsState({ outcome, shown, total }: ItemsState): void {
    this._showMessage(outcome === "forbidden" ? "Forbidden" : outcome === "failed" ? "Error" : "None");
    if (outcome === "waiting") return;
    if (!shown) this.oObjectStream?.close();
    const label = (id: string, text: string) => this.byId(id)?.getDomRef()?.setAttribute("aria-label", text.trim());
    this.byId<Text>("stackSize")?.setText(String(shown));
    // The blank keeps the two texts apart where they are read as one.
    this.byId<Text>("stackTotalSize")?.setText(` ${getText("Total_Size_Stack_Card", [total])}`);
    label("stackContent", getText("stackCardContent", [shown, total, this._getProperties().category ?? ""]));
    label("stackSize", getText("stackCard", [shown]));
  },

  openStack(): void {
    const [view, stream] = [this.getView(), this.oObjectStream];
    if (!stream || !this.getCardItemsBinding()?.getCurrentContexts().length) return;
    if (!stream.getParent()) view.addDependent(stream);
    stream.open(view.getDomRef()?.offsetWidth ?? 0, this.byId<Control>("stackContent"));
  },

  handleObjectStreamTitlePressed(): void {
    this.doNavigation();
  },

  onExit(): void {
    this.oObjectStream?.destroy();
  },
});
