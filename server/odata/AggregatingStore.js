import { EntityStore } from "./EntityStore.js";

/**
 * A store whose sets with measures are analytical: records that are alike in the selected dimensions are added up. As with
 * most services, a total's key names its dimensions with their values, whatever the filter.
 */
export class AggregatingStore extends EntityStore {
  query(set, entities, options) {
    const found = super.query(set, entities, options);
    const properties = [...this.schema.get(set).properties.values()];
    const withRole = (role) => properties.filter(({ attributes }) => attributes["vek:aggregation-role"] === role);
    const measures = withRole("measure").map(({ name }) => name);
    if (!measures.length) return found;

    const isSelected = (name) => options.$select?.split(",").includes(name) ?? true;
    // A text stands for its dimension.
    const dimensions = withRole("dimension")
      .filter(({ name, attributes }) => isSelected(name) || isSelected(attributes["vek:text"]))
      .map(({ name }) => name);
    const [key] = this.schema.get(set).keys;
    const totals = new Map();
    for (const record of found) {
      const group = dimensions.map((name) => `${name}:${record[name]?.valueOf()}`).join(";");
      const total = totals.get(group);
      if (total) for (const name of measures) total[name] += record[name];
      else totals.set(group, { ...record, [key]: group });
    }
    return [...totals.values()];
  }
}
