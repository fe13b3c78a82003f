/**
 * Hands out three draft flags just as the entity has them, so an absent one is undefined and not
 * false; no state is kept.
 */
export interface DraftFlags {
  IsActiveEntity?: boolean;
  HasDraftEntity?: boolean;
  HasActiveEntity?: boolean;
}

/** Reads the draft flags of an entity's data. */
export default class DraftUtil {
  isActiveEntity(entity: DraftFlags): boolean | undefined {
    return entity.IsActiveEntity;
  }

  hasDraftEntity(entity: DraftFlags): boolean | undefined {
    return entity.HasDraftEntity;
  }

  hasActiveEntity(entity: DraftFlags): boolean | undefined {
    return entity.HasActiveEntity;
  }

  destroy(): void {}
}
