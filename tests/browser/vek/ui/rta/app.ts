import "vek/ui/fl/library";
import type Label from "vek/m/Label";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import type Element from "vek/ui/core/Element";
import type View from "vek/ui/core/mvc/View";
import UIComponent from "vek/ui/core/UIComponent";
import ElementDesignTimeMetadata from "vek/ui/dt/ElementDesignTimeMetadata";
import ElementUtil from "vek/ui/dt/ElementUtil";
import connection from "vek/ui/fl/connection";
import LocalStore from "vek/ui/fl/local/LocalStore";
import JSONModel from "vek/ui/model/json/JSONModel";
import { onTestFinished } from "vitest";
import { draw, own, show } from "../../../show";

const VIEW = `<mvc:View xmlns="vek.m" xmlns:core="vek.ui.core" xmlns:mvc="vek.ui.core.mvc" xmlns:f="vek.ui.layout.form"
  xmlns:s="vek.ui.comp.smartform" xmlns:sf="vek.ui.comp.smartfield">
  <Button id="button" text="{local>/text}" visible="{local>/shown}"/>
  <f:SimpleForm id="simple" editable="true">
    <core:Title id="T1" text="T1"/><Label id="L1" text="{local>/label}"/><Input/><Label id="L2" text="L2"/><Input/>
    <core:Title id="T2" text="T2"/><Label id="L3" text="L3"/><Input/><Label text="Nameless"/><Input/>
  </f:SimpleForm>
  <s:SmartForm id="smart" entityType="Supplier" ignoredFields="Risk, Dock">
    <s:Group id="group" label="G">
      <s:GroupElement id="name"><sf:SmartField value="{Name}" mandatory="true"/></s:GroupElement>
      <s:GroupElement id="city" label="Town"><sf:SmartField value="{City}"/></s:GroupElement>
      <s:GroupElement id="pair" label="Pair"><sf:SmartField value="{Phone}"/><sf:SmartField value="{Email}"/></s:GroupElement>
    </s:Group>
  </s:SmartForm>
</mvc:View>`;

export const Component = UIComponent.extend("test.adapted.Component", {
  metadata: { manifest: { "vek.app": { id: "test.adapted", type: "application", title: "Adapted" } } },
  createContent(this: UIComponent) {
    return vek.ui.view({ type: "XML", id: this.createId("view"), viewContent: VIEW, async: this.getComponentData() });
  },
}) as new (
  settings?: object,
) => UIComponent;

/** Files share this module, so a hook set here would serve only the first of them. */
export const forgetChangesAfterTest = () =>
  onTestFinished(() => {
    LocalStore.deleteChanges();
    connection.set();
  });

/** Each start gives the component another id. */
export async function startApp({ async = false } = {}) {
  forgetChangesAfterTest();
  const component = own(new Component({ componentData: async }));
  const model = new JSONModel({ text: "Go", shown: true, label: "L1" });
  const container = show(new ComponentContainer({ component: component.setModel(model, "local") }));
  const view = await (component.getRootControl() as View).loaded();
  await new Promise((resolve) => setTimeout(resolve));
  draw();
  const byId = <Found = Element>(id: string) => view.byId(id) as Found;
  return {
    container,
    view,
    model,
    byId,
    /** A simple form's row or group. */
    partOf: (id: string) => byId<Label>(id).getParent() as Element,
    /** The titles and labels that a form shows. */
    outline(id: string): string {
      draw();
      const captions = byId(id).getDomRef()?.querySelectorAll(".vekUiFormTitle, .vekMLabel") ?? [];
      return [...captions].map((node) => node.textContent).join(" ");
    },
  };
}

export const metadataOf = async (element: Element) =>
  new ElementDesignTimeMetadata().setData(await ElementUtil.loadDesignTimeMetadata(element));
