/*
 * Builds gallery samples of tokens, fields that hold several values, selects with actions, range
 * sliders and uploads. One list of cities supplies the tokens, suggestions and choices, through
 * helpers that make new controls on each call. The upload samples put items into the states of a
 * running and a failed upload without sending a file.
 */
import ActionSelect from "vek/m/ActionSelect";
import Button from "vek/m/Button";
import Label from "vek/m/Label";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import ObjectAttribute from "vek/m/ObjectAttribute";
import ObjectMarker from "vek/m/ObjectMarker";
import ObjectStatus from "vek/m/ObjectStatus";
import RangeSlider from "vek/m/RangeSlider";
import Token from "vek/m/Token";
import Tokenizer from "vek/m/Tokenizer";
import UploadCollection from "vek/m/UploadCollection";
import UploadCollectionItem from "vek/m/UploadCollectionItem";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import FileUploader from "vek/ui/unified/FileUploader";
import type { Sample } from "../page";

/**
 * Three names begin with "Ber", so typing those letters leaves several suggestions to choose from.
 */
const CITIES = ["Bergen", "Berlin", "Bern", "Leeds", "Osaka", "Porto"];

/**
 * The key equals the text, which is why the selected keys of "Plants" can be given as city names.
 */
const cities = () => CITIES.map((text) => new Item({ key: text, text }));
/**
 * Takes cities from the start of the list: tokens(2) gives Bergen and Berlin, tokens(6) all of
 * them. A larger count yields no more, since slice stops at the end.
 */
const tokens = (count: number) => CITIES.slice(0, count).map((text) => new Token({ key: text, text }));
/**
 * The label refers to the control itself, so the field is passed in ready made and placed below
 * its label.
 */
const labelled = (text: string, field: Control) =>
  new VBox({ width: "20rem", items: [new Label({ text, labelFor: field }), field] });

/**
 * Returns five items: one uploading, one failed, one with all its details, one that can't be
 * deleted and one without an edit button.
 */
function files(): UploadCollectionItem[] {
  const uploading = new UploadCollectionItem({ fileName: "Site survey.zip" });
  const attributes = ["Mara Lindqvist", "12 March", "240 kB"].map((text) => new ObjectAttribute({ text }));
  const failed = new UploadCollectionItem({ fileName: "Broken seal.jpg" });
  // Writes the underscored fields straight onto the items, as the states come from internal upload
  // data rather than from settings. Object.assign returns the item it changed, so the result can
  // stand in the list. If the control renames these fields, the two samples silently fall back to
  // plain items.
  return [
    Object.assign(uploading, { _status: "uploading", _percentUploaded: 40 }),
    Object.assign(failed, { _status: "pending", _oUpload: { hasFailed: true } }),
    new UploadCollectionItem({
      fileName: "Framework agreement with Orchard & Pine, signed.pdf",
      url: "#agreement",
      attributes,
      markers: [new ObjectMarker({ type: "Favorite" })],
      statuses: [new ObjectStatus({ text: "Approved", state: "Success" })],
    }),
    new UploadCollectionItem({ fileName: "Prices.csv", url: "#prices", enableDelete: false }),
    new UploadCollectionItem({ fileName: "Damaged pallet.jpg", visibleEdit: false }),
  ];
}

/**
 * The multi-line fields get all six tokens, enough to need more than one line at a width of 20rem.
 * Of the sliders, "Weight" alone sets its own maximum and step: 2 to 4 on a scale up to 10, in
 * halves.
 */
export default (): Sample[] => [
  {
    title: "Tokens",
    controls: [
      new Tokenizer({
        tokens: [
          ...tokens(2),
          new Token({ text: "Selected", selected: true }),
          new Token({ text: "Fixed", editable: false }),
        ],
      }),
    ],
  },
  {
    title: "Fields for several values",
    controls: [
      labelled("Sites", new MultiInput({ tokens: tokens(2), suggestionItems: cities() })),
      labelled("Project", new MultiInput({ tokens: new Token({ text: "Renewal of the northern harbour's cranes" }) })),
      labelled("Recipients", new MultiInput({ placeholder: "Add a name", showValueHelp: false })),
      labelled("Route", new MultiInput({ tokens: tokens(6), enableMultiLineMode: true, suggestionItems: cities() })),
      labelled("Visited", new MultiInput({ tokens: tokens(6), enableMultiLineMode: true, editable: false })),
      labelled("Closed", new MultiInput({ tokens: tokens(2), enabled: false })),
      labelled("Plants", new MultiComboBox({ items: cities(), selectedKeys: ["Berlin", "Osaka"] })),
      labelled("Depots", new MultiComboBox({ items: cities(), placeholder: "All depots", valueState: "Warning" })),
    ],
  },
  {
    title: "Select with actions, range slider",
    controls: [
      labelled(
        "View",
        new ActionSelect({ items: cities(), buttons: ["Save as", "Manage"].map((text) => new Button({ text })) }),
      ),
      labelled("Price", new RangeSlider({ range: [20, 65] })),
      labelled("Weight", new RangeSlider({ range: [2, 4], max: 10, step: 0.5, inputsAsTooltips: true })),
      labelled("Locked range", new RangeSlider({ range: [40, 90], enabled: false })),
    ],
  },
  {
    title: "Uploads",
    controls: [
      labelled("Receipt", new FileUploader({ width: "100%" })),
      new UploadCollection({ items: files() }),
      new UploadCollection({ instantUpload: false }),
    ],
  },
];
