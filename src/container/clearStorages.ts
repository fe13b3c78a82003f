/** The framework's names for the views, cards and pages that users have arranged. They are kept nowhere else. */
const ARRANGEMENT = /^vek\.ui\.(comp\.variants|fl|rta\.change)\./;

/** Empties the page's two storages. Who only signs out gets the own views back with the next sign-on. */
export default function clearStorages({ keepsViews = false } = {}): void {
  sessionStorage.clear();
  if (!keepsViews) localStorage.clear();
  for (const key of Object.keys(localStorage)) if (!ARRANGEMENT.test(key)) localStorage.removeItem(key);
}
