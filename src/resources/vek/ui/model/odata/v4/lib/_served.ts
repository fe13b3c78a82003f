import type { Value, Values } from "../../../types";

/** By data object: the service's last values of those that an edit lies over. */
const beneath = new WeakMap<object, Values>();

/**
 * What the service has said last, whatever is being edited. An entity is known by these values of its key: who types into
 * a key's field must not reach another entity with the next edit.
 */
const served = {
  valueOf(entity: Values, name: string): Value {
    const kept = beneath.get(entity);
    return kept && Object.hasOwn(kept, name) ? kept[name] : entity[name];
  },

  /** An edit is about to be laid over the value. */
  keep(entity: Values, name: string): void {
    const kept = beneath.get(entity) ?? {};
    if (!Object.hasOwn(kept, name)) beneath.set(entity, { ...kept, [name]: entity[name] });
  },

  /** The service has answered. */
  renew(entity: Values, fresh: Values): void {
    const kept = beneath.get(entity);
    for (const name in kept) if (Object.hasOwn(fresh, name)) kept[name] = fresh[name];
  },
};

export default served;
