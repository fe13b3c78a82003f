// Types only: annotations as the meta model holds them, and what the cards make of them.
import type JSONModel from "vek/ui/model/json/JSONModel";
import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { CardSettings } from "../../app/configuration";

/** A constant, a path or a function; the name of its one member tells which. */
export interface Expression {
  Path?: string;
  PropertyPath?: string;
  AnnotationPath?: string;
  String?: string;
  EnumMember?: string;
  Int?: string;
  Apply?: object;
  UrlRef?: object;
  [kind: string]: unknown;
}

/** A data field of any kind, or a data point. */
export interface Field {
  RecordType?: string;
  Label?: Expression;
  Title?: Expression;
  Value?: Expression;
  ValueFormat?: { NumberOfFractionalDigits?: Expression };
  Criticality?: Expression;
  CriticalityCalculation?: Record<string, Expression | undefined>;
  TrendCalculation?: Record<string, Expression | undefined>;
  Target?: Expression;
  Url?: Expression;
  SemanticObject?: Expression;
  Action?: Expression;
  "com.vek.vocabularies.UI.v1.Importance"?: Expression;
}

export interface HeaderInfo {
  TypeName?: Expression;
  Title?: Field;
  Description?: Field;
  ImageUrl?: Expression;
  TypeImageUrl?: Expression;
}

export interface SelectionVariant {
  Parameters?: {
    RecordType?: string;
    PropertyName: Expression;
    PropertyValue?: Expression;
    PropertyValueFrom?: Expression;
    PropertyValueTo?: Expression;
  }[];
  SelectOptions?: {
    PropertyName: Expression;
    Ranges?: { Sign?: Expression; Option?: Expression; Low?: Expression; High?: Expression }[];
  }[];
}

export interface PresentationVariant {
  SortOrder?: { Property: Expression; Descending?: Expression }[];
  GroupBy?: Expression[] | { Collection?: Expression[] };
}

export interface FilterRecord {
  path?: string;
  operator?: string;
  value1?: unknown;
  value2?: unknown;
  /** "E" excludes; without a sign the record includes. */
  sign?: string;
  /** It must hold whatever others there are on the same path. */
  isFixed?: boolean;
  filters?: FilterRecord[];
  and?: boolean;
}

export interface CardLayout {
  containerLayout?: string;
  /** Outside a dashboard: how many entries a link list shows. */
  items?: number;
  colSpan?: number;
  rowSpan?: number;
  autoSpan?: boolean;
  iRowHeigthPx?: number;
  iCardHeightPx?: number;
}

export interface StaticRow {
  title?: string;
  subTitle?: string;
  image?: string;
  targetUri?: string;
  openInNewWindow?: boolean | string;
  dataAction?: string;
  semanticObject?: string;
  action?: string;
  params?: Record<string, string | string[]>;
}

/** The data of a card's model "ovpCardProperties": its settings, laid over its type's defaults and the page's layout. */
export interface CardProperties extends CardSettings {
  metaModel: ODataMetaModel;
  entityType: EntityType;
  entitySet?: string;
  description?: string;
  contentFragment?: string;
  footerFragment?: string;
  layoutDetail?: string;
  cardLayout?: CardLayout;
  densityStyle?: "cozy" | "compact";
  showDateInRelativeFormat?: boolean;
  filters?: FilterRecord[];
  sortBy?: string;
  sortOrder?: string;
  addODataSelect?: boolean;
  listType?: string;
  listFlavor?: string;
  staticContent?: StaticRow[];
  communicationPath?: string;
  latitudeAnnotationPath?: string;
  longitudeAnnotationPath?: string;
  objectStreamCardsSettings?: CardSettings;
  objectStreamCardsTemplate?: string;
  objectStreamCardsNavigationProperty?: string;
}

export interface TemplateSettings {
  ovpCardProperties: JSONModel;
  dataModel: ODataModel;
  _ovpCache: Record<string, unknown>;
}

/** The first argument of the formatters that run while a card is templated. */
export interface Template {
  getSetting<Name extends keyof TemplateSettings>(name: Name): TemplateSettings[Name];
}
