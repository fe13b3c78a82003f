export const byId = <Found extends HTMLElement>(id: string) => document.getElementById(id) as Found;
