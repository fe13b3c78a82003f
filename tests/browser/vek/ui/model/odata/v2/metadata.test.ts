/*
 * Checks how an OData V2 model turns service metadata and annotation documents into one meta
 * model, and how bindings read from it. Tests start a service through connect, wait for loading,
 * then compare looked-up objects or the text of bound controls. Some open a second model on the
 * same service URL to see what carries over from the first. Error logging is mocked where failures
 * are expected, and the recorded calls then serve as evidence.
 */
import AnnotationHelper from "vek/ui/model/odata/AnnotationHelper";
import OData from "vek/ui/model/odata/client/OData";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { startService } from "../../../../../../odata/client";
import { own } from "../../../../../show";
import { type Any, connect, until } from "./shop";

const COMMON = "com.vek.vocabularies.Common.v1";
const UI = "com.vek.vocabularies.UI.v1";

/**
 * Awaits loaded() before looking up the entity type, so callers get a product that already carries
 * the joined annotations.
 */
async function annotated() {
  const connection = connect((url) => ({ annotationURI: `${url}annotations` }));
  const meta = connection.model.getMetaModel();
  await meta.loaded();
  return { ...connection, meta, product: meta.getODataEntityType("shop.Product") };
}

test("the meta model joins metadata, heritage and annotations; a later source wins term by term", async () => {
  const { meta, product } = await annotated();
  expect(meta.getODataProperty(product, "Name")).toMatchObject({
    "vek:label": "Title",
    [`${COMMON}.Label`]: { String: "Product" },
    [`${COMMON}.Heading`]: { String: "Kept" },
  });
  // The path crosses the navigation property to another type, whose Name must not pick up the
  // label given to the product's Name.
  expect(meta.getODataProperty(product, "Supplier/Name")[`${COMMON}.Label`]).toBeUndefined();
  expect(product[`${UI}.LineItem#card`][0]).toEqual({
    RecordType: `${UI}.DataField`,
    Value: { Path: "Price" },
    [`${UI}.Importance`]: { EnumMember: `${UI}.ImportanceType/High` },
  });
  expect(product).toMatchObject({ namespace: "shop", key: { propertyRef: [{ name: "ID" }] } });
  // toBe compares identity: $path has to lead back to the very same object, not to an equal copy.
  expect(meta.getProperty(product.$path)).toBe(product);
  // With true as second argument the lookup yields a path instead of the object, which getProperty
  // then resolves.
  expect(meta.getProperty(meta.getODataEntitySet("Products", true))).toMatchObject({
    [`${COMMON}.Draft`]: { Bool: "true" },
  });
  expect(meta.getODataFunctionImport("shop.Shop/Recount")).toMatchObject({
    httpMethod: "POST",
    "vek:action-for": "shop.Stock",
  });
  expect(meta.getODataAssociationEnd(product, "Supplier").type).toBe("shop.Supplier");
  expect(meta.getODataAssociationSetEnd(product, "Supplier").entitySet).toBe("Suppliers");
  // The backslash keeps the first brace literal, so pick("name", "Price") gives
  // [${name}==='Price'], a query the meta model evaluates itself.
  const pick = (member: string, value: string) => `[$\{${member}}==='${value}']`;
  const query = `/dataServices/schema/${pick("namespace", "shop")}/entityType/${pick("name", "Product")}/property`;
  expect(meta.getProperty(`${query}/${pick("name", "Price")}/scale`)).toBe("2");
});

test("bindings reach the metadata through data paths, also when annotations come later or partly fail", async () => {
  const logged = vi.spyOn(log, "error").mockImplementation(() => {});
  const { create, model, service } = connect();
  const paths = [
    "/#Product/Name/@vek:label",
    "/Products(1)/Supplier/Name/#@maxLength",
    `/Products(1)/Name/##${COMMON}.Label/String`,
  ];
  // The controls are created without waiting for metadata, so their bindings must fill in once it
  // arrives.
  const rows = paths.map((path) => create({ text: { path } }));
  await until(() => expect(rows.map((row) => row.getText())).toEqual(["Title", "20", "Built in"]));

  // One failing URL must not reject the whole call: the other document still applies, turning the
  // label from "Built in" into "Product".
  await model.addAnnotationUrl([`${service.url}missing`, `${service.url}annotations`]);
  expect(model.getProperty(paths[2])).toBe("Product");
  const message = "There were errors parsing the XML.";
  const addBroken = model.oAnnotations.addSource({ type: "xml", data: "<a>\n</b>" });
  await expect(addBroken).rejects.toHaveProperty("0.message", message);
  await until(() =>
    expect(logged).toHaveBeenCalledWith(message, expect.stringMatching(/Line 2: .+/), expect.anything()),
  );
  expect((await model.addAnnotationUrl("$metadata?more")).entitySets).toHaveLength(4);
});

test("who opens an app again doesn't wait for what its service has said about itself", async () => {
  const { service } = await annotated();
  // Spying starts after the first model has loaded, so the list holds just the second model's
  // requests. It still lets them through.
  const request = vi.spyOn(OData.defaultHttpClient, "request");
  const again = own(new ODataModel(service.url, { annotationURI: `${service.url}annotations` }));
  await again.getMetaModel().loaded();
  expect(again.getMetaModel().getODataEntityType("shop.Product")).toHaveProperty([`${UI}.LineItem#card`]);
  expect(request.mock.calls.flatMap(([{ requestUri }]) => /annotations|metadata/.exec(requestUri) ?? [])).toEqual([]);
});

test("who opened an app while his session had ended gets its annotations at the next opening", async () => {
  vi.spyOn(log, "error").mockImplementation(() => {});
  const { service } = connect();
  const body = "<!doctype html><html><body><form>Log on<br></form></body></html>";
  // A login page arrives with status 200, so the status alone doesn't reveal that these aren't
  // annotations.
  await service.call("rig", "annotations", { status: 200, headers: { "Content-Type": "text/html" }, body });
  const open = async () => {
    const model = own(new ODataModel(service.url, { annotationURI: `${service.url}annotations` }));
    // Either event ends the wait, which leaves open whether the login page counts as loaded or
    // failed.
    const hasEnded = new Promise((resolve) => {
      model.attachAnnotationsLoaded(resolve).attachAnnotationsFailed(resolve);
    });
    await hasEnded;
    return JSON.stringify(model.oAnnotations.getData());
  };
  expect(await open()).not.toContain(`${UI}.LineItem`);
  expect(await open()).toContain(`${UI}.LineItem`);
});

test("who has a V4 service and doesn't say so is told which setting is missing", async () => {
  const logged = vi.spyOn(log, "error").mockImplementation(() => {});
  // A function, so that until filters the calls afresh on each attempt.
  const told = () => logged.mock.calls.filter(([message]) => String(message).includes('"odataVersion": "4.0"'));
  await connect().model.getMetaModel().loaded();
  expect(told()).toEqual([]);
  own(new ODataModel(startService("v4").url));
  await until(() => expect(told()).toHaveLength(1));
});

test("annotation values become bindings that work", async () => {
  const { create, meta, model, product, read, service } = await annotated();
  // The ampersand shows whether the URL gets encoded, as a%26b, and the price shows grouping and
  // two decimals, as 1,234.50.
  await service.call("edit", "Products(1)", { Name: "a&b", Price: "1234.5" });
  // show reads the text right after creating the control, so the edited data must be in the model
  // beforehand.
  await read("/Products(1)");
  const place = meta.getContext(product.$path);
  const values = product[`${UI}.LineItem#card`].map((field: Any) => field.Value);
  const show = (value: object) =>
    create({
      text: AnnotationHelper.format(place, value),
      bindingContexts: model.getContext("/Products(1)"),
    }).getText();

  expect(values.map(show)).toEqual(["1,234.50", "a&b {new}", "/find?q=a%26b&by='me'"]);
  // The product's ID 1 is greater than 0, so the first branch is taken.
  expect(show({ If: [{ Gt: [{ Path: "ID" }, { Int: "0" }] }, { String: "some" }, { String: "none" }] })).toBe("some");
  expect(AnnotationHelper.simplePath(place, values[0])).toBe("{Price}");
});
