import type { Values } from "../../../types";
import type { Entity } from "./records";

/** What an entity holds itself, without others that came with it. */
const plainMembersOf = (entity: Entity): Values =>
  Object.fromEntries(
    Object.entries(entity).filter(
      ([name, value]) =>
        name !== "__metadata" &&
        ![value?.results, value?.__metadata, value?.__deferred, value?.__ref, value?.__list].some(
          (link) => link !== undefined,
        ),
    ),
  );

export default plainMembersOf;
