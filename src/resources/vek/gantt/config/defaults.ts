import getText from "../getText";
import ChartScheme from "./ChartScheme";
import ContainerLayout from "./ContainerLayout";
import defaultHorizons from "./defaultHorizons";
import defaultSettingItems from "./defaultSettingItems";
import GanttChartLayout from "./GanttChartLayout";
import Hierarchy from "./Hierarchy";
import keys from "./keys";
import Locale from "./Locale";
import Mode from "./Mode";
import ObjectType from "./ObjectType";
import SettingGroup from "./SettingGroup";
import Shape from "./Shape";
import TimeAxis from "./TimeAxis";
import TimeHorizon from "./TimeHorizon";
import TimeZoomGroup from "./TimeZoomGroup";
import ToolbarGroup from "./ToolbarGroup";
import ToolbarScheme from "./ToolbarScheme";
import zoomStrategy from "./zoomStrategy";

const DEFAULT_MODE = new Mode({ key: keys.DEFAULT_MODE_KEY, text: getText("XLST_DEFAULT_MODE") });
const DEFAULT_HIERARCHY = new Hierarchy();
const DEFAULT_CHART_SCHEME = new ChartScheme({ key: keys.DEFAULT_CHART_SCHEME_KEY });
const DEFAULT_OBJECT_TYPE = new ObjectType({ key: keys.DEFAULT_OBJECT_TYPE_KEY });

const EMPTY_TOOLBAR_SCHEME = new ToolbarScheme({ key: keys.EMPTY_TOOLBAR_SCHEME_KEY });
const DEFAULT_CONTAINER_TOOLBAR_SCHEME = new ToolbarScheme({
  key: keys.DEFAULT_CONTAINER_TOOLBAR_SCHEME_KEY,
  customToolbarItems: new ToolbarGroup({ position: "L1", overflowPriority: "High" }),
  settings: new SettingGroup({ position: "R1" }),
  legend: new ToolbarGroup({ position: "R2" }),
  timeZoom: new TimeZoomGroup({ position: "R3", overflowPriority: "High" }),
});
const DEFAULT_GANTTCHART_TOOLBAR_SCHEME = new ToolbarScheme({
  key: keys.DEFAULT_GANTTCHART_TOOLBAR_SCHEME_KEY,
  expandTree: new ToolbarGroup({ position: "L1" }),
  customToolbarItems: new ToolbarGroup({ position: "L2", overflowPriority: "High" }),
});

const DEFAULT_CONTAINER_SINGLE_LAYOUT = new ContainerLayout({ ganttChartLayouts: [new GanttChartLayout()] });
const DEFAULT_CONTAINER_DUAL_LAYOUT = new ContainerLayout({
  key: keys.DEFAULT_CONTAINER_DUAL_LAYOUT_KEY,
  text: getText("XLST_DUAL_LAYOUT"),
  ganttChartLayouts: [new GanttChartLayout(), new GanttChartLayout()],
});

/** Central European summer time runs from two o'clock standard time on the last Sunday of March to that of October. */
function summerTime(year: number): TimeHorizon {
  const lastSunday = (month: string) => `${year}${month}${31 - new Date(year, Number(month) - 1, 31).getDay()}020000`;
  return new TimeHorizon({ startTime: lastSunday("03"), endTime: lastSunday("10") });
}

const YEARS_AROUND = 15;
const firstYear = new Date().getFullYear() - YEARS_AROUND;

/** What the controls are configured with until the app says otherwise. All controls share these elements. */
export default {
  ...keys,
  ...defaultHorizons,
  DEFAULT_MODE,
  DEFAULT_MODES: [DEFAULT_MODE],
  DEFAULT_HIERARCHY,
  DEFAULT_HIERARCHYS: [DEFAULT_HIERARCHY],
  DEFAULT_CHART_SCHEME,
  DEFAULT_CHART_SCHEMES: [DEFAULT_CHART_SCHEME],
  DEFAULT_OBJECT_TYPE,
  DEFAULT_OBJECT_TYPES: [DEFAULT_OBJECT_TYPE],
  EMPTY_TOOLBAR_SCHEME,
  DEFAULT_CONTAINER_TOOLBAR_SCHEME,
  DEFAULT_CONTAINER_TOOLBAR_SCHEMES: [DEFAULT_CONTAINER_TOOLBAR_SCHEME, EMPTY_TOOLBAR_SCHEME],
  DEFAULT_GANTTCHART_TOOLBAR_SCHEME,
  DEFAULT_GANTTCHART_TOOLBAR_SCHEMES: [DEFAULT_GANTTCHART_TOOLBAR_SCHEME, EMPTY_TOOLBAR_SCHEME],
  DEFAULT_TOOLBAR_SETTING_ITEMS: defaultSettingItems,
  DEFAULT_CONTAINER_SINGLE_LAYOUT,
  DEFAULT_CONTAINER_DUAL_LAYOUT,
  DEFAULT_CONTAINER_LAYOUTS: [DEFAULT_CONTAINER_SINGLE_LAYOUT, DEFAULT_CONTAINER_DUAL_LAYOUT],
  DEFAULT_TIME_ZOOM_STRATEGY: zoomStrategy,
  DEFAULT_TIME_AXIS: new TimeAxis(),
  DEFAULT_LOCALE_CET: new Locale({
    timeZone: "CET",
    utcdiff: "010000",
    dstHorizons: Array.from({ length: 2 * YEARS_AROUND + 1 }, (_, index) => summerTime(firstYear + index)),
  }),
  DEFAULT_EMPTY_OBJECT: Shape.getMetadata().getProperty("shapeProperties").getDefaultValue() as object,
};
