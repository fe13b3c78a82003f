/*
 * Puts a string full of markup and binding syntax into the text properties of the controls at the
 * top level of a library, abstract ones aside, draws each control and looks for traces of the
 * string having been interpreted. One test runs per library, and the names that fail are gathered,
 * so that a single run reports them together.
 */
import type { Class } from "vek/ui/base/defineClass";
import type { PropertyInfo } from "vek/ui/base/settingInfo";
import Core from "vek/ui/core/Core";
import { expect, test } from "vitest";
import { draw, show } from "../show";

/**
 * The quotes would break out of an attribute, the b element betrays unescaped HTML, and BOUND
 * stands in the page only if the expression was evaluated, since the raw text has the word in two
 * halves.
 */
const HOSTILE = `'"><b data-escaped>{= 'BO' + 'UND'}</b>`;
/** Texts that are read by code, which may refuse them. */
const CODES = /format|type|locale|mode|key/i;

test.each("vek.m vek.me vek.qiv vek.tnt vek.ui.layout vek.ui.suite vek.ui.unified vek.uxap".split(" "))(
  "texts from outside stay texts in all controls of %s",
  (library) => {
    const failed: string[] = [];
    // Those in packages below are parts of others, and need their owners.
    const names = Core.loadLibrary(library).controls.filter((name) => !name.slice(library.length + 1).includes("."));
    for (const name of names) {
      const ControlClass: Class = vek.ui.requireSync(name.replaceAll(".", "/"));
      const metadata = ControlClass.getMetadata();
      if (metadata.isAbstract()) continue;
      const control = new ControlClass();
      for (const info of Object.values<PropertyInfo>(metadata.getAllProperties())) {
        if (/^(string|vek\.ui\.core\.URI)$/.test(info.type) && !CODES.test(info.name)) control[info._sMutator](HOSTILE);
      }
      control.setTooltip(HOSTILE);
      const root = show(control).getDomRef();
      draw();
      if (root?.querySelector("[data-escaped]") || root?.outerHTML.includes("BOUND")) failed.push(name);
      control.destroy();
    }
    expect(failed).toEqual([]);
  },
);
