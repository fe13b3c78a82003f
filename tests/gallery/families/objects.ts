/*
 * Shows single facts and markers, then object rows, a feed and notifications. Only the object rows
 * are bound to the orders model; the other controls are filled with fixed values. Each list comes
 * from its own function, so a call of the exported function builds new controls throughout.
 */
import Button from "vek/m/Button";
import FeedListItem from "vek/m/FeedListItem";
import List from "vek/m/List";
import NotificationListGroup from "vek/m/NotificationListGroup";
import NotificationListItem from "vek/m/NotificationListItem";
import ObjectAttribute from "vek/m/ObjectAttribute";
import ObjectListItem from "vek/m/ObjectListItem";
import ObjectMarker from "vek/m/ObjectMarker";
import ObjectNumber from "vek/m/ObjectNumber";
import ObjectStatus from "vek/m/ObjectStatus";
import { orders } from "../orders";
import type { Sample } from "../page";

/**
 * Contains markup and is longer than 60 characters even without the tags, so the feed item that
 * shows it with maxCharacters 60 has something to cut.
 */
const NOTE =
  "The delivery has moved to <strong>18 January</strong>. The pallets wait in Bergen until the ice has gone.";

function objectList(): List {
  const template = new ObjectListItem({
    type: "Active",
    title: "{supplier}",
    icon: "{icon}",
    number: "{amount}",
    numberUnit: "EUR",
    showMarkers: true,
    markFavorite: true,
    attributes: [new ObjectAttribute({ title: "Order", text: "{id}" }), new ObjectAttribute({ text: "{city}" })],
    firstStatus: new ObjectStatus({ text: "{status}", state: "{state}" }),
  });
  // The length of 2 limits the binding to the first two orders, however many the model has. The
  // favourite marker is fixed in the template, so both rows show it.
  return new List({ headerText: "Orders", items: { path: "/", length: 2, template } }).setModel(orders());
}

function feed(): List {
  // The two entries are opposites: the first is long, with an info text and a time, and keeps the
  // default for its sender and icon, while the second is short and turns both off as links.
  const items = [
    new FeedListItem({ sender: "R. Okafor", text: NOTE, maxCharacters: 60, info: "Note", timestamp: "Today, 9:12" }),
    new FeedListItem({
      sender: "L. Brandt",
      senderActive: false,
      iconActive: false,
      text: "Thanks, I have told the site.",
    }),
  ];
  return new List({ headerText: "Notes", items });
}

function notifications(): List {
  // A function, so that each notification using it would get its own pair; a button can sit in
  // only one parent.
  const buttons = () => [
    new Button({ text: "Approve", type: "Accept" }),
    new Button({ text: "Reject", type: "Reject" }),
  ];
  // Spread into both grouped items, giving them the same author and time. The single notification
  // below names no author and has its own time.
  const from = { authorName: "R. Okafor", datetime: "1 hour ago" };
  // The group has a button of its own, and of its items only the second has buttons, so the list
  // shows rows with and without actions.
  const group = new NotificationListGroup({
    title: "Orders to approve",
    datetime: "Today",
    buttons: [new Button({ text: "Approve all" })],
    items: [
      new NotificationListItem({
        title: "PO-20391",
        description: "Orchard & Pine GmbH",
        priority: "High",
        unread: true,
        ...from,
      }),
      new NotificationListItem({ title: "PO-20388", priority: "Low", buttons: buttons(), ...from }),
    ],
  });
  const single = new NotificationListItem({
    title: "Your password ends in 5 days",
    priority: "Medium",
    datetime: "Yesterday",
  });
  return new List({ headerText: "Notifications", items: [group, single] });
}

/**
 * The const assertion keeps the four marker names as literal types; as plain strings they would
 * not fit the type setting.
 */
export default (): Sample[] => [
  {
    title: "Facts",
    controls: [
      new ObjectNumber({ number: "12,480.00", unit: "EUR" }),
      new ObjectNumber({ number: "-764.20", unit: "EUR", state: "Error" }),
      new ObjectStatus({ text: "Approved", state: "Success", icon: "vek-icon://message-success" }),
      new ObjectStatus({ title: "Stock", text: "Low", state: "Warning" }),
      new ObjectAttribute({ title: "Supplier", text: "Halvorsen Freight", active: true }),
      ...(["Flagged", "Favorite", "Locked", "Draft"] as const).map((type) => new ObjectMarker({ type })),
    ],
  },
  { title: "Object rows", layout: "edge", controls: [objectList()] },
  { title: "Feed", layout: "edge", controls: [feed()] },
  { title: "Notifications", layout: "edge", controls: [notifications()] },
];
