/*
 * Keeps what the current version of an app and its service consists of, and builds the view and
 * the service from it. A field keeps its key through all versions, while names has what the
 * service calls it now, and groups has the rows in which the app puts it. change alters one or the
 * other; view and startService read them when called, so a running app sees a change only after
 * its next start.
 */
import { EntityStore } from "../../../../server/odata/EntityStore.js";
import { V2Service } from "../../../../server/odata/V2Service.js";

export const FIELDS = ["Name", "City", "Region", "Plant", "Phone", "Buyer"] as const;
/** The first version of the app doesn't show them. */
export const MISSED_FIELDS = ["Phone", "Buyer"] as const;
export type Field = (typeof FIELDS)[number];

/**
 * The id becomes that of the row's element in the view. "remakes" changes it and leaves the fields
 * as they are.
 */
interface Row {
  id: string;
  fields: Field[];
}

/**
 * These go into the story in front of a field, as in "the service drops City".
 */
export const CHANGES = {
  drops: "the service drops",
  renames: "the service renames",
  restores: "the service has again",
  brings: "the app brings",
  joins: "the app has in an old row",
  leaves: "the app leaves out",
  remakes: "the app has another row for",
} as const;
export type Change = keyof typeof CHANGES;

/** What the developers have delivered: an app with one form, and its service. */
export default class Release {
  /**
   * A dropped field has no entry, which is how the other methods tell that the service lacks it.
   */
  private readonly names = new Map<Field, string>(FIELDS.map((field) => [field, field]));
  private groups: Row[][] = [
    [
      { id: "first", fields: ["Name"] },
      { id: "second", fields: ["City"] },
    ],
    [{ id: "pair", fields: ["Region", "Plant"] }],
  ];
  /**
   * Only grows: a field that the app leaves out, or the service drops, has still been there.
   */
  private readonly known = new Set<Field>(["Name", "City", "Region", "Plant"]);
  private count = 0;

  /** What the service calls a field, if it has it. */
  nameOf(field: Field): string | undefined {
    return this.names.get(field);
  }

  /**
   * The reverse of nameOf: after a rename "NewCity" gives City, and "City" gives nothing.
   */
  fieldOf(name: string): Field | undefined {
    return FIELDS.find((field) => this.nameOf(field) === name);
  }

  /** Whether the app has the field in its form, without anybody's help. */
  shows(field: Field): boolean {
    // Both sides have to agree: a row may still list a field that the service has dropped.
    return this.names.has(field) && this.groups.flat().some(({ fields }) => fields.includes(field));
  }

  /** Whether a version has had the field in its form. */
  hasHad(field: Field): boolean {
    return this.known.has(field);
  }

  /** The others that the app has in the same row. */
  besides(field: Field): Field[] {
    // Region gives Plant at first, and nothing once Plant is dropped. A field in no row has none
    // beside it either.
    const row = this.groups.flat().find(({ fields }) => fields.includes(field));
    return row?.fields.filter((other) => other !== field && this.names.has(other)) ?? [];
  }

  /**
   * A change that doesn't fit does nothing, such as "joins" for a field that already has a row.
   * "restores" also takes back a rename, and a second rename gives the same name again. "joins"
   * always uses the first row of the second group, which stays in the list even when its last
   * field is left out.
   */
  change(field: Field, change: Change): void {
    if (change === "brings" || change === "joins") this.known.add(field);
    // The whole row, so "remakes" for Region also gives Plant's row a new id as long as they share
    // it.
    const former = this.groups.flat().find(({ fields }) => fields.includes(field));
    if (change === "drops") this.names.delete(field);
    else if (change === "renames") this.names.set(field, `New${field}`);
    else if (change === "restores") this.names.set(field, field);
    else if (change === "remakes" && former) former.id = `row${++this.count}`;
    else if (change === "brings" && !former) this.groups[0].push({ id: `row${++this.count}`, fields: [field] });
    else if (change === "joins" && !former) this.groups[1][0].fields.push(field);
    else if (change === "leaves" && former) former.fields = former.fields.filter((other) => other !== field);
  }

  /** An app has no fields for what its service lacks. */
  get view(): string {
    const fieldOf = (field: Field) => `<f:SmartField value="{${this.nameOf(field)}}"/>`;
    const rowOf = ({ id, fields }: Row) => {
      // A row without any present field is left out of the view.
      const present = fields.filter((field) => this.names.has(field));
      return present.length ? `<GroupElement id="${id}">${present.map(fieldOf).join("")}</GroupElement>` : "";
    };
    // A group is written even if it has no rows, so the indices that key user steps use stay
    // valid.
    const groups = this.groups.map(
      (rows, at) => `<Group id="group${at}" label="G">${rows.map(rowOf).join("")}</Group>`,
    );
    return `<mvc:View xmlns="vek.ui.comp.smartform" xmlns:mvc="vek.ui.core.mvc" xmlns:f="vek.ui.comp.smartfield">
      <SmartForm id="form" entityType="Order" editable="true">${groups.join("")}</SmartForm></mvc:View>`;
  }

  /**
   * The label is made from the current name, so a rename changes both. The order starts with
   * nothing but its ID, and it is returned along with the service so that a caller can compare
   * what arrives in it.
   */
  startService(root: string) {
    const properties = [...this.names.values()].map(
      (name) => `<Property Name="${name}" Type="Edm.String" vek:label="${labelOf(name)}"/>`,
    );
    const metadata = `<edmx:Edmx Version="1.0" xmlns:edmx="http://schemas.microsoft.com/ado/2007/06/edmx" xmlns:vek="urn:vek:data">
      <edmx:DataServices><Schema Namespace="v" xmlns="http://schemas.microsoft.com/ado/2008/09/edm">
        <EntityType Name="Order"><Key><PropertyRef Name="ID"/></Key>
          <Property Name="ID" Type="Edm.String" vek:visible="false"/>${properties.join("")}</EntityType>
        <EntityContainer Name="Orders"><EntitySet Name="Orders" EntityType="v.Order"/></EntityContainer>
      </Schema></edmx:DataServices></edmx:Edmx>`;
    const order: Record<string, string> = { ID: "1" };
    return {
      order,
      service: new V2Service(new EntityStore(root, metadata, { Orders: [order] }), (name: string) =>
        name === "metadata.xml" ? metadata : undefined,
      ),
    };
  }
}

/** What people read. */
export const labelOf = (name: string) => `${name} of the order`;
