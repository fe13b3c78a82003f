// A certificate provider names what it wants to know in the record's `fields`, in the form of a classic screen.
import type { ClassicDescriptor } from "../../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { inputTypeOf, labelOf } from "../classic/fieldDescriptors";
import { badge, cancelButton, introduction, okButton, paragraph, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import { text } from "../texts";

const FRAME = { boxId: "enterProviderParametersScreen", footerId: "panel_hbox" } as const;

defineScreen<Pick<ClassicDescriptor, "fields">>("enterProviderParameters", FRAME, (screen) => {
  const { data } = screen;
  const fields = Object.entries(data.fields ?? {}).map(([name, descriptor], index) => {
    const field = Field.of(`parameter${index}`, inputTypeOf(descriptor), labelOf(descriptor) || name);
    field.input.setValue(String(data[name] ?? descriptor.default ?? ""));
    return { name, field: field.setVisible(descriptor.visible !== false) };
  });
  const submit = () => screen.send("SUBMIT", Object.fromEntries(fields.map(({ name, field }) => [name, field.value])));
  screen.onEnter(
    submit,
    fields.map(({ field }) => field),
  );
  return [
    introduction("provider_panel", [
      badge("certificate"),
      title("provider_title", text("SCR_CERTIFICATE_TITLE")),
      paragraph("provider_text", text("SCR_CERTIFICATE_INSTRUCTIONS")),
    ]).addStyleClass("korvLogonCentred"),
    ...fields.flatMap(({ field }) => field.controls),
    okButton(submit),
    cancelButton("button_cancel", () => screen.send("CANCEL")),
  ];
});
