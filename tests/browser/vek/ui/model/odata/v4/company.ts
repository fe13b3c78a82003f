// biome-ignore-all lint/suspicious/noExplicitAny: the tests use the model as applications do.

import ManagedObject from "vek/ui/base/ManagedObject";
import ODataModel from "vek/ui/model/odata/v4/ODataModel";
import log from "vek.util.log";
import { vi } from "vitest";
import { startService } from "../../../../../../odata/client";
import { own } from "../../../../../show";

export type Any = any;

const metadata = {
  properties: { text: "string" },
  aggregations: { rows: { type: "vek.ui.base.ManagedObject" } },
};
/** Stands for a control with a text, which can be marked, and rows. */
export const Row = ManagedObject.extend("test.v4.Row", { metadata, refreshDataState() {} });
export const TrackingRow = ManagedObject.extend("test.v4.TrackingRow", {
  metadata,
  refreshDataState() {},
  bUseExtendedChangeDetection: true,
});

export const textsOf = (list: Any): string[] => list.getRows().map((row: Any) => row.getText());
export const until = (check: () => unknown) => vi.waitFor(check, { timeout: 30_000, interval: 10 });

/** A model on a service of its own. */
export function connect(parameters: object = {}, query = "") {
  const service = startService("v4");
  const serviceUrl = service.url + query;
  const model: Any = own(
    new ODataModel({ serviceUrl, synchronizationMode: "None", operationMode: "Server", ...parameters }),
  );
  const manager = vek.ui.getCore().getMessageManager();
  const { addMessages } = manager;
  const failures: Any[] = [];
  vi.spyOn(manager, "addMessages").mockImplementation((given: Any) => {
    failures.push(...[given].flat().filter(({ technical }) => technical));
    addMessages.call(manager, given);
  });
  const shown = (): Any[] => manager.getMessageModel().getData();

  return {
    service,
    model,
    errors: vi.spyOn(log, "error").mockImplementation(() => {}),
    /** All failures that the user has been told of, and the other messages that are on show. */
    messages: (): string[] =>
      [...failures, ...shown().filter(({ technical }) => !technical)].map(({ message }) => message),
    shownMessages: (): string[] => shown().map(({ message }) => message),
    create: (settings: object, Class = Row): Any => own(new Class({ ...settings, models: model })),
    /** What the service was asked, without the fetching of the first token. */
    requests: async () => {
      const all = await service.requests();
      return String(all[0]).startsWith("HEAD") ? all.slice(1) : all;
    },
  };
}

export const employees = (more: object = {}) => ({
  rows: { path: "/EMPLOYEES", template: new Row({ text: "{Name}" }), templateShareable: false, ...more },
});
