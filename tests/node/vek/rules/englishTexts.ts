/// <reference types="vite/types/importMeta.d.ts" />
const files = import.meta.glob<string>("/src/resources/vek/rules/ui/parser/i18n/*_descriptions.properties", {
  query: "?raw",
  import: "default",
  eager: true,
});

export default function loadBundle(name: string) {
  const lines = files[`/src/resources/vek/rules/ui/parser/i18n/${name}.properties`].matchAll(/^(\w+)=(.*)$/gm);
  const texts = new Map([...lines].map(([, key, text]) => [key, text]));
  return { getText: (key: string) => texts.get(key) ?? key };
}
