import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import log from "vek.util.log";
import { vi } from "vitest";
import { startService } from "../../../../../../odata/client";
import { own } from "../../../../../show";
import { type Any, Row } from "../v4/company";

export { type Any, Row, textsOf, until } from "../v4/company";

export const next = (source: Any, event: string) =>
  new Promise<Any>((resolve) => source.attachEventOnce(event, (fired: Any) => resolve(fired.getParameters())));

/** Starts a request with both callbacks, and gives the data or the error. */
export const outcome = (start: (callbacks: object) => unknown) =>
  new Promise<Any>((resolve) => start({ success: resolve, error: resolve }));

export const rowsAt = (path: string, more: object = {}) => ({
  rows: { path, template: new Row({ text: "{Name}" }), templateShareable: false, ...more },
});

/** A model on a service of its own. The parameters may depend on the service's address. */
export function connect(
  parameters: object | ((url: string) => object) = {},
  Model: Any = ODataModel,
  kind: "v2" | "v2parts" = "v2",
) {
  const service = startService(kind);
  const model: Any = own(
    new Model(service.url, typeof parameters === "function" ? parameters(service.url) : parameters),
  );
  let seen = 0;

  return {
    service,
    model,
    fatal: vi.spyOn(log, "fatal").mockImplementation(() => {}),
    create: (settings: object): Any => own(new Row({ ...settings, models: model })),
    read: (path: string, more: object = {}) => outcome((callbacks) => model.read(path, { ...more, ...callbacks })),
    submit: (more: object = {}) => outcome((callbacks) => model.submitChanges({ ...more, ...callbacks })),
    /** What the service was asked since the last call, without the fetching of tokens. */
    async requests() {
      const all = (await service.requests()).filter((request) => !String(request).startsWith("HEAD"));
      const news = all.slice(seen);
      seen = all.length;
      return news;
    },
  };
}

/** As another user would. */
export async function removeElsewhere(service: Any, path: string): Promise<void> {
  const other: Any = own(new ODataModel(service.url));
  await outcome((callbacks) => other.read(path, callbacks));
  await outcome((callbacks) => other.remove(path, callbacks));
}

/** From now on no user can enter a supplier's name: the service works it out. */
export function closeName({ oMetadata: metadata }: Any): void {
  const type = metadata._getEntityTypeByName("shop.Supplier");
  metadata._getPropertyMetadata(type, "Name").extensions = [{ name: "updatable", value: "false" }];
}
