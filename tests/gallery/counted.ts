import Label from "vek/m/Label";
import ScrollContainer from "vek/m/ScrollContainer";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { Sample } from "./page";

const SUPPLIERS = ["Orchard & Pine", "Halvorsen Freight", "Northwind Power", "Sato Components", "Almeida Têxteis"];
const CITIES = ["Berlin", "Bergen", "Leeds", "Osaka", "Porto", "Ghent", "Brno"];
const STATES = [
  { status: "Approved", state: "Success" },
  { status: "Delayed", state: "Warning" },
  { status: "Draft", state: "None" },
];

const orders = (length: number) =>
  Array.from({ length }, (_, index) => ({
    id: `PO-${20_391 - index}`,
    supplier: SUPPLIERS[index % 5],
    city: CITIES[index % 7],
    amount: `${((index * 7919) % 480) + 12},480.00`,
    isMarked: index % 4 === 1,
    ...STATES[index % 3],
  }));

const COUNTS = { "No entries": orders(0), "One entry": orders(1), "200 entries": orders(200) };

/** One control over nothing, over one order and over 200. */
export default function counted(
  title: string,
  create: (items: { path: string }, name: string) => Control,
  settings?: Partial<Sample>,
): Sample {
  const controls = Object.entries(COUNTS).map(([name, data]) => {
    const model = new JSONModel(data);
    model.setSizeLimit(data.length);
    return create({ path: "/" }, name).setModel(model);
  });
  return { title, controls, ...settings };
}

/** For controls without a title of their own. */
export const labelled = (text: string, field: Control) =>
  new VBox({ width: "18rem", items: [new Label({ text, labelFor: field }), field] });

/** For controls that are as high as their content. */
export const scrolled = (height: string, content: Control) => new ScrollContainer({ height, vertical: true, content });
