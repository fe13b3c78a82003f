/*
 * Keeps purchase orders that pass through editing, validation and activation. A saved order and
 * its draft are two rows of `Orders` with the same `OrderID`, and their items are doubled
 * likewise; an entry in `Drafts` tells whose draft it is and whether it locks the order. Editing
 * copies the saved rows, activation replaces them by copies of the draft's, and #drop clears away
 * either version. Function imports and direct changes share the helpers that compute totals,
 * record the last change and collect messages.
 */
import { EntityStore } from "../../EntityStore.js";
import { notices } from "../../notices.js";
import { Refusal } from "../../Refusal.js";
import { createData, dayIn } from "./data.js";

const ME = "You";
const NEW_DRAFT = { IsActiveEntity: false, HasActiveEntity: false, HasDraftEntity: false };

/**
 * Purchase orders that are changed only through drafts. A draft has the key of its order with `IsActiveEntity` false.
 * Of colleagues' drafts only the entry in `Drafts` can be seen; one with `InProcessByUser` locks its order.
 */
export default class Purchasing extends EntityStore {
  /** The orders whose draft has been checked. Not among the sets: a refused activation counts too. */
  #checked = new Set();

  constructor(root, metadata) {
    super(root, metadata, createData());
    // The starting data lacks supplier names, amounts and totals, so they are computed before the
    // first request.
    for (const order of this.sets.Orders) {
      order.HasDraftEntity = Boolean(this.#draftOf(order));
      this.#compute(order);
    }
  }

  functions = {
    // A colleague's draft that holds no lock stops this only with `PreserveChanges`; without it,
    // that draft is dropped and replaced.
    EditOrder: ({ PreserveChanges, ...key }) => {
      const order = this.#order(key, true);
      this.#checkLock(order);
      const former = this.#draftOf(order);
      if (former?.DraftIsCreatedByMe) throw refusal(409, `You have a draft of ${order.OrderID} already`);
      if (former && PreserveChanges) throw refusal(409, `${former.LastChangedBy} has changes that are not saved`);
      // Must come before the copy: it removes rows by order and version, so it would take the new
      // draft too, and it resets `HasDraftEntity`.
      this.#drop(order, false);
      const draft = this.#copy(order, { ...NEW_DRAFT, HasActiveEntity: true });
      order.HasDraftEntity = true;
      this.#touch(draft, false);
      return this.#answer(draft);
    },

    PrepareOrder: (key) => this.#answer(this.#compute(this.#order(key, false))),

    PrepareItem: (key) => {
      // The whole draft is computed, because the item's amount enters the order's total, though
      // only the item is returned.
      this.#compute(this.#order(key, false));
      return { data: this.show("Items", this.find(decodeURIComponent(this.addressOf("Items", key))).found) };
    },

    // Only sets the mark; carryOut adds the messages once this has returned.
    ValidateOrder: (key) => {
      this.#checked.add(key.OrderID);
      return this.#answer(this.#order(key, false));
    },

    ActivateOrder: (key) => {
      const draft = this.#compute(this.#order(key, false));
      // Marked before the check, so that after a refusal the later answers about the draft go on
      // telling its errors. Warnings don't stop an activation.
      this.#checked.add(draft.OrderID);
      const errors = this.#check(draft).filter(({ severity }) => severity === "error");
      if (errors.length)
        throw new Refusal(
          400,
          errors[0].message,
          errors[0].target,
          errors.map((one) => ({ ...one, code: "400" })),
        );
      // Finds the first row of either version, which is the draft itself if the order is new.
      // Neither drop removes a row before it, so the index stays valid.
      const place = this.sets.Orders.findIndex(({ OrderID }) => OrderID === draft.OrderID);
      // The old saved rows go before the copy, which has the same key and would be dropped with
      // them. The draft goes after it, being its source.
      this.#drop(draft, true);
      const order = this.#copy(draft, { ...NEW_DRAFT, IsActiveEntity: true });
      this.#drop(draft, false);
      // A changed order is approved anew, and keeps its place in the list.
      order.Status = "Open";
      // The copy was pushed last and the drop keeps the order of rows, so `pop` yields the saved
      // order.
      this.sets.Orders.splice(place, 0, this.sets.Orders.pop());
      return this.#answer(order, [notices.of("success", `Order ${order.OrderID} was saved`)]);
    },

    Approve: (key, ifMatch) => {
      const order = this.#order(key, true);
      this.checkMatch("Orders", order, ifMatch);
      this.#checkDraft(order);
      if (order.Status === "Approved") throw refusal(409, `Order ${order.OrderID} is approved already`);
      order.Status = "Approved";
      return this.#answer(order, [notices.of("success", `Order ${order.OrderID} was approved`)]);
    },

    Postpone: ({ DeliveryDate, Reason, ...key }, ifMatch) => {
      const order = this.#order(key, true);
      this.checkMatch("Orders", order, ifMatch);
      this.#checkDraft(order);
      if (!Reason) throw refusal(400, "Give a reason");
      // Negated so that a missing date, which compares as false, is refused as well as an equal
      // one.
      if (!(DeliveryDate > order.DeliveryDate)) throw refusal(400, "The new date must be later than the present one");
      Object.assign(order, { DeliveryDate, IsUrgent: false, Note: `Postponed: ${Reason}` });
      return this.#answer(order, [notices.of("success", `Order ${order.OrderID} was postponed`)]);
    },
  };

  /** Once a draft has been checked, every answer about it tells what is still wrong. */
  carryOut(method, url, ...rest) {
    // Runs first, so that the messages describe the draft as the request left it. If it was
    // activated or discarded, no draft is found and the answer keeps its own headers.
    const answer = super.carryOut(method, url, ...rest);
    // Matches a key in an entity's address as well as in a function's query, provided that
    // `OrderID` precedes `IsActiveEntity`.
    const [, id] = /^\w+[(?].*?OrderID='([^']+)'.*IsActiveEntity=false/.exec(decodeURIComponent(url)) ?? [];
    const draft = this.#checked.has(id) && this.sets.Orders.find((one) => one.OrderID === id && !one.IsActiveEntity);
    return draft ? { ...answer, headers: notices.headersFor(this.#check(draft)) } : answer;
  }

  /** Of a saved order, but not of whether somebody has a draft of it. A draft is its user's alone. */
  etagOf(set, { HasDraftEntity: _, ...order }) {
    if (set !== "Orders" || !order.IsActiveEntity) return undefined;
    return `W/"${markOf(JSON.stringify(order))}"`;
  }

  related(set, entity, name) {
    if (name !== "SiblingEntity") return super.related(set, entity, name);
    // Leads from the saved order to its draft and back. The entity must be the stored row itself,
    // since it is left out by identity.
    return this.sets.Orders.filter((other) => other.OrderID === entity.OrderID && other !== entity);
  }

  create(set, values) {
    if (set === "Orders") {
      // Drafts count too, so two new ones get different numbers. While no number exceeds 20500,
      // the next order is PO-20501.
      const last = Math.max(20_500, ...this.sets.Orders.map(({ OrderID }) => Number(OrderID.slice(3))));
      const start = { Title: "", IsUrgent: false, Note: "" };
      // The order of the spreads matters: given values override the defaults, but not the flags,
      // the number or the status.
      const draft = super.create(set, { ...start, ...values, ...NEW_DRAFT, OrderID: `PO-${last + 1}`, Status: "Open" });
      this.#touch(draft);
      return this.#compute(draft);
    }
    checkChangeable(set, values);
    const draft = this.#order(values, false);
    // Ten past the highest: 30 after 10 and 20, and 10 for the first item.
    const Position = Math.max(0, ...this.#itemsOf(draft).map((item) => item.Position)) + 10;
    const item = super.create(set, { Product: "", Quantity: 1, Price: 0, ...values, ...NEW_DRAFT, Position });
    this.#touch(this.#compute(draft));
    return item;
  }

  /** A draft takes all but what the service computes; it is checked when it is validated or activated. */
  update(set, entity, values) {
    checkChangeable(set, entity);
    const { properties } = this.schema.get(set);
    const own = Object.entries(values).filter(([name]) => properties.get(name).attributes["vek:updatable"] !== "false");
    super.update(set, entity, Object.fromEntries(own));
    // Amounts and totals aren't computed here; the Prepare functions and activation do that.
    this.#touch(entity);
  }

  remove(set, entity) {
    if (set !== "Orders") {
      checkChangeable(set, entity);
      super.remove(set, entity);
      this.#touch(this.#compute(this.#order(entity, false)));
      return;
    }
    if (entity.IsActiveEntity) {
      this.#checkLock(entity);
      if (entity.Status === "Approved") throw refusal(409, `Order ${entity.OrderID} is approved and can't be deleted`);
      this.#drop(entity, true);
    }
    // Reached for saved orders as well, so that no draft outlives its order.
    this.#drop(entity, false);
  }

  #order(/** @type {Record<string, any>} */ { OrderID, IsActiveEntity }, mustBeActive) {
    const order = this.sets.Orders.find((one) => one.OrderID === OrderID && one.IsActiveEntity === IsActiveEntity);
    if (!order) throw refusal(404, `There is no such ${IsActiveEntity ? "order" : "draft"}: ${OrderID}`);
    // Comes after the search, so a key of the wrong version gets 404 if there is no such row, and
    // 400 if there is.
    if (IsActiveEntity !== mustBeActive)
      throw refusal(400, `This is possible for ${mustBeActive ? "saved orders" : "drafts"} only`);
    return order;
  }

  #itemsOf(order) {
    return this.related("Orders", order, "Items");
  }

  #draftOf({ OrderID }) {
    return this.sets.Drafts.find((draft) => draft.OrderID === OrderID);
  }

  /**
   * Your own draft is no lock, nor is the lack of a draft.
   */
  #checkLock(order) {
    const { InProcessByUser, DraftIsCreatedByMe } = this.#draftOf(order) ?? {};
    if (InProcessByUser && !DraftIsCreatedByMe) throw refusal(423, `${InProcessByUser} is editing ${order.OrderID}`);
  }

  /** Saving a draft brings back what the order was when the draft was begun, and so undoes what has been done since. */
  #checkDraft(order) {
    this.#checkLock(order);
    const { DraftIsCreatedByMe, LastChangedBy } = this.#draftOf(order) ?? {};
    if (DraftIsCreatedByMe) throw refusal(409, `You are editing ${order.OrderID}. Save or discard your changes first`);
    if (LastChangedBy) throw refusal(409, `${LastChangedBy} has changes of ${order.OrderID} that are not saved`);
  }

  /**
   * Replaces the entry, so that an order has one at most. As only `OrderID` is read, an item can
   * be passed as well.
   */
  #touch({ OrderID }, HasChanges = true) {
    const entry = {
      OrderID,
      LastChangedBy: ME,
      LastChangedAt: new Date(),
      HasChanges,
      InProcessByUser: ME,
      DraftIsCreatedByMe: true,
    };
    this.sets.Drafts = [...this.sets.Drafts.filter((draft) => draft.OrderID !== OrderID), entry];
  }

  /**
   * Makes new rows, so that changes to one version don't reach the other, and returns the stored
   * order for the caller to change.
   */
  #copy(order, flags) {
    this.sets.Items.push(...this.#itemsOf(order).map((item) => ({ ...item, ...flags })));
    this.sets.Orders.push({ ...order, ...flags });
    return this.sets.Orders.at(-1);
  }

  /** Removes the active version of an order, or its draft. */
  #drop({ OrderID }, isActive) {
    const isOther = (entity) => entity.OrderID !== OrderID || entity.IsActiveEntity !== isActive;
    for (const set of ["Orders", "Items"]) this.sets[set] = this.sets[set].filter(isOther);
    // The entry in `Drafts` and the mark belong to the draft, and stay when only the saved version
    // goes.
    if (isActive) return;
    this.#checked.delete(OrderID);
    this.sets.Drafts = this.sets.Drafts.filter((draft) => draft.OrderID !== OrderID);
    for (const order of this.sets.Orders) if (order.OrderID === OrderID) order.HasDraftEntity = false;
  }

  #compute(order) {
    // Without a known supplier the name is empty and the currency EUR.
    const [{ Name = "", Currency = "EUR" } = {}] = this.related("Orders", order, "Supplier");
    let cents = 0;
    for (const item of this.#itemsOf(order)) {
      // Each item is rounded to whole cents before adding, so the total equals the sum of the
      // amounts shown. For PO-20466, 1,446,000 and 283,500 cents make 17,295.
      const own = Math.round(item.Quantity * item.Price * 100);
      Object.assign(item, { Amount: own / 100, Currency });
      cents += own;
    }
    return Object.assign(order, { SupplierName: Name, Currency, Total: cents / 100 });
  }

  #check(draft) {
    const items = this.#itemsOf(draft);
    const about = (entity, set, name) => `/${this.addressOf(set, entity)}/${name}`;
    // The first element is true when the rule is broken. The negated date comparison lets a
    // missing date fail, while today passes.
    const rules = [
      [!draft.Title, "error", "Title", "Enter a title"],
      [!this.related("Orders", draft, "Supplier").length, "error", "SupplierID", "Choose a known supplier"],
      [!(draft.DeliveryDate >= dayIn(0)), "error", "DeliveryDate", "Enter a delivery date that is not in the past"],
      [draft.DeliveryDate > dayIn(365), "warning", "DeliveryDate", "The delivery is more than a year away"],
      [!items.length, "error", "Items", "Add at least one item"],
    ].map(([fails, severity, name, message]) => [fails, severity, about(draft, "Orders", name), message]);
    for (const item of items) {
      rules.push([
        !item.Product,
        "error",
        about(item, "Items", "Product"),
        `Name the product of item ${item.Position}`,
      ]);
      rules.push([
        item.Quantity < 1,
        "error",
        about(item, "Items", "Quantity"),
        `Order at least one of item ${item.Position}`,
      ]);
    }
    return rules.filter(([fails]) => fails).map(([, severity, target, message]) => ({ severity, target, message }));
  }

  #answer(order, messages = []) {
    return { data: this.show("Orders", order), headers: notices.headersFor(messages) };
  }
}

/** Another one for nearly each other text. */
function markOf(text) {
  let mark = 0;
  // `Math.imul` and `>>> 0` keep the mark within 32 unsigned bits. For "ab" it is 97 × 31 + 98 =
  // 3105, written "2e9".
  for (let at = 0; at < text.length; at++) mark = (Math.imul(mark, 31) + text.charCodeAt(at)) >>> 0;
  return mark.toString(36);
}

/**
 * For refusals that concern the request as a whole; failed checks of a draft point to a field
 * instead.
 */
const refusal = (status, message) => new Refusal(status, message, notices.TRANSIENT);

/**
 * For creation it gets the new values, otherwise the stored row.
 */
function checkChangeable(set, entity) {
  if (set !== "Orders" && set !== "Items") throw refusal(405, `${set} can't be changed`);
  if (entity.IsActiveEntity) throw refusal(405, "A saved order is changed through a draft");
}
