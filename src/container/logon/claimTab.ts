const SLOT = "containerTabOwner";

/** What apps keep for as long as the tab lives, such as filters, is for nobody but the vault's user. */
export default function claimTab(vaultId: string): void {
  const owner = sessionStorage.getItem(SLOT);
  if (owner === vaultId) return;
  if (owner) sessionStorage.clear();
  try {
    sessionStorage.setItem(SLOT, vaultId);
  } catch (error) {
    // A full storage keeps nobody out.
    if ((error as Error).name !== "QuotaExceededError") throw error;
  }
}
