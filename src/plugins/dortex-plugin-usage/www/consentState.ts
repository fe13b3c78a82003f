import PrivacyPolicy from "./PrivacyPolicy";

export type ChangedPolicy = PrivacyPolicy & { change: "ADDED" | "UNCHANGED" | "CHANGED" | "REMOVED" };
export type ConsentState = "NOT_SET" | "DECLINED" | "ACCEPTED" | "EXPIRED";
type Policies = PrivacyPolicy[] | null | undefined;

/** The vault's keys. The consent is the list of the accepted policies; an empty list means "declined". */
export const CONSENT_KEY = "DortexUsageConsentProperty";
export const UNSENT_DECISION_KEY = "sendUserPermissionToServer";

/** By id, how each policy of either list has changed since the user accepted. */
export function getPrivacyPolicyChanges(current: Policies, accepted: Policies): Record<string, ChangedPolicy> {
  const firstOfEachId = (policies: Policies) => new Map(policies?.toReversed().map((policy) => [policy.id, policy]));
  const [now, then] = [firstOfEachId(current), firstOfEachId(accepted)];
  const changeOf = (id: string): ChangedPolicy["change"] => {
    const [policy, old] = [now.get(id), then.get(id)];
    if (!policy || !old) return policy ? "ADDED" : "REMOVED";
    const isSame = policy.label === old.label && policy.url === old.url && policy.lastUpdated === old.lastUpdated;
    return isSame ? "UNCHANGED" : "CHANGED";
  };
  return Object.fromEntries(
    [...then, ...now].map(([id, policy]) => [id, Object.assign(PrivacyPolicy.clone(policy), { change: changeOf(id) })]),
  );
}

/** A new or changed policy needs a new consent; a removed one does not. */
export function getUserConsentState(current: Policies, accepted: unknown): ConsentState {
  if (!Array.isArray(accepted)) return "NOT_SET";
  if (!accepted.length) return "DECLINED";
  const changes = Object.values(getPrivacyPolicyChanges(current, accepted));
  return changes.some(({ change }) => change === "ADDED" || change === "CHANGED") ? "EXPIRED" : "ACCEPTED";
}
