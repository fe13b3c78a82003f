/*
 * Asks whether usage data may be collected, below a list of privacy policies that marks what has
 * changed. Both answers leave as SUBMIT and differ in isPermissionGranted. Granting needs the box
 * ticked; without the tick, a delayed refusal marks the box and shows the message strip. Pressing
 * a policy triggers LEARNMORE with its position.
 */
import CheckBox from "vek/m/CheckBox";
import CustomListItem from "vek/m/CustomListItem";
import List from "vek/m/List";
import MessageStrip from "vek/m/MessageStrip";
import StandardListItem from "vek/m/StandardListItem";
import { button, introduction, mainButton, paragraph, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import { CHECK_DELAY } from "../frame/Screen";
import { iab } from "../pageObject";
import { text } from "../texts";

interface PrivacyPolicy {
  label: string;
  /** Compared with the policies that the user last accepted. */
  change?: string;
}

const FRAME = { boxId: "askUsageCollectionPermissionScreen", footerId: "panel_footer_hbox", isSheet: true } as const;
const KEY = "SCR_ASK_USAGE_COLLECTION_PERMISSION";
/**
 * The key type is unknown so that a missing or unfamiliar change can be looked up as it is; it
 * finds nothing, and the row stays without a status.
 */
const CHANGES = new Map<unknown, [key: string, state: VekTypes["vek.ui.core.ValueState"]]>([
  ["ADDED", ["NEW", "Success"]],
  ["CHANGED", ["UPDATED", "Warning"]],
  ["REMOVED", ["REMOVED", "Error"]],
]);

defineScreen<{ privacyPolicies: PrivacyPolicy[] }>("askUsageCollectionPermission", FRAME, (screen) => {
  const { privacyPolicies, currentUsagePermission } = screen.data;
  const policies = new List("policy_list", { showNoData: false, items: (privacyPolicies ?? []).map(policyRow) });
  policies.setFooterText(text(`${KEY}_CLICK_ITEM_TO_LEARN_MORE`)).addStyleClass("korvLogonPolicies");
  const complaint = new MessageStrip("checkbox_msg", { type: "Error", showIcon: true, visible: false });
  const consent = new CheckBox("checkbox_allow", { width: "100%", selected: Boolean(currentUsagePermission) });
  // Any toggle takes the complaint back; the tick is judged again at the next press of the allow
  // button.
  consent.setText(text(`${KEY}_ALLOW_CHECKBOX`)).attachSelect(() => {
    consent.setValueState("None");
    complaint.setVisible(false);
  });

  function refuse(): void {
    consent.setValueState("Error");
    complaint.setVisible(true);
    // Nothing was sent, so the busy state that allow opened has to be ended here.
    iab.busy.close();
    screen.focus(consent);
  }

  function allow(): void {
    iab.busy.open();
    if (consent.getSelected()) screen.send("SUBMIT", { isPermissionGranted: true });
    else screen.later(CHECK_DELAY, refuse);
  }

  return [
    introduction("usage_permission_header_panel", [
      title("usage_permission_title", text(`${KEY}_TITLE`)),
      paragraph("explain_choice_label", text(`${KEY}_QUESTION`)),
    ]),
    policies,
    new List("checkbox_list", { items: [new CustomListItem({ content: [consent] })] }).addStyleClass(
      "korvLogonConsent",
    ),
    button("button_deny", `${KEY}_DENY`, () => screen.send("SUBMIT", { isPermissionGranted: false })),
    mainButton("button_allow", `${KEY}_ALLOW_BUTTON`, allow),
    complaint.setText(text(`${KEY}_MUST_AGREE_BEFORE_ALLOW`)),
  ];
});

function policyRow({ label, change }: PrivacyPolicy, position: number): StandardListItem {
  // The position is all that tells which policy is meant, so the rows must keep the order of
  // privacyPolicies: the third one sends 2.
  const press = () => iab.triggerEventForJsView("LEARNMORE", position);
  const row = new StandardListItem(`button_learn_more_${position}`, { type: "Active", press }).setTitle(label);
  // "CHANGED" gives the text key ending in _STATUS_UPDATED and the state Warning.
  const [key, state] = CHANGES.get(change) ?? [];
  return key ? row.setInfo(text(`${KEY}_STATUS_${key}`)).setInfoState(state) : row;
}
