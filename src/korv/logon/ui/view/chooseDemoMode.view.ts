/*
 * Offers the choice between logging in and trying the demo mode. Both buttons send SUBMIT and
 * differ only in demoMode.
 */
import { badge, button, introduction, mainButton, paragraph, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import { text } from "../texts";

const KEY = "SCR_CHOOSE_DEMO_MODE";

defineScreen("chooseDemoMode", { boxId: "ChooseDemoMode", footerId: "panel_hbox", recordsHeight: true }, (screen) => {
  // An empty name falls back to the title as well, which ?? would not do. The result serves as the
  // heading and within the explanation.
  const appName = screen.data.appName || text("SCH_CHOOSE_DEMO_MODE_TITLE");
  const explanation = `\n${text(`${KEY}_EXPLAIN_NUVRA_CLIENT`, appName)}\n\n${text(`${KEY}_EXPLAIN_DEMO_MODE`)}`;
  return [
    introduction("demo_mode_description_panel", [
      badge("layout-grid"),
      title("passcode_policy_toolbar_label", appName).addStyleClass("korvLogonTitleLarge"),
      paragraph("demo_mode_text", explanation).addStyleClass("korvLogonWelcome"),
    ]).addStyleClass("korvLogonCentred"),
    mainButton("button_log_in", `${KEY}_LOG_IN`, () => screen.send("SUBMIT", { demoMode: false })),
    button("button_use_demo_mode", `${KEY}_USE_DEMO_MODE`, () => screen.send("SUBMIT", { demoMode: true })),
  ];
});
