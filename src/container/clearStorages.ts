/** The framework's names for the views, cards and pages that users have arranged. They are kept nowhere else. */
const ARRANGEMENT = /^vek\.ui\.(comp\.variants|fl|rta\.change)\./;

/** Empties the page's two storages. Who only signs out gets the own views back with the next sign-on. */
export default function clearStorages({ keepsViews = false } = {}): void {
  sessionStorage.clear();
  if (!keepsViews) localStorage.clear();
  for (const key of Object.keys(localStorage)) if (!ARRANGEMENT.test(key)) localStorage.removeItem(key);
}

/** For a user who leaves the device: the own views, by the id that the launchpad has told for them. */
export function forgetViewsOf(userId: string): void {
  const start = `vek.ui.comp.variants.${JSON.stringify([userId]).slice(0, -1)},`;
  for (const key of Object.keys(localStorage)) if (key.startsWith(start)) localStorage.removeItem(key);
}
