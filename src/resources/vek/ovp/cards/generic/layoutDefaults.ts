import type { CardSettings, PageConfiguration } from "../../app/configuration";
import type { CardLayout } from "../annotations/vocabulary";
import cardKinds from "../cardKinds";
import type { AppComponent, CardData } from "./componentData";

/** Each app merges its own anew when it is asked, and has the same one to its end. */
const configurations = new WeakMap<AppComponent, PageConfiguration>();

function configurationOf(app: AppComponent): PageConfiguration | undefined {
  const configuration = configurations.get(app) ?? app.getOvpConfig();
  if (configuration) configurations.set(app, configuration);
  return configuration;
}

/** The room that a card starts with; nothing where the page leaves that to the card. */
export default function layoutDefaults(data: CardData, { defaultSpan }: CardSettings): CardLayout | undefined {
  const { appComponent: app, cardId = "" } = data;
  const configuration = app && configurationOf(app);
  if (!app || !configuration) return undefined;
  const { containerLayout, cards } = configuration;
  if (containerLayout !== "dashboard") {
    const items = cardKinds.of((cards?.[cardId] || undefined)?.template).firstItems;
    return items ? { items, containerLayout } : undefined;
  }

  const initial: Record<string, CardLayout>[] = app.getModel("ui")?.getProperty("/initialDashboardLayout") ?? [];
  const span = defaultSpan === "auto" ? {} : defaultSpan || { cols: 1, rows: 1 };
  const stored = initial.find((entry) => entry && Object.hasOwn(entry, cardId))?.[cardId];
  const layout: CardLayout = { ...(stored ?? { colSpan: span.cols, rowSpan: span.rows }), containerLayout };
  const rowHeight = app.getDashboardLayoutUtil()?.getRowHeightPx();
  if (!rowHeight) return layout;
  return { ...layout, iRowHeigthPx: rowHeight, iCardHeightPx: layout.rowSpan && rowHeight * layout.rowSpan };
}
