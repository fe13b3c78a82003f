export const URL_PATTERN = /^https?:\/\/\S/i;
const EMAIL_PATTERN = /^\w[\w'+-]*(\.[\w'+-]+)*@(\w+(-+\w+)*\.)+\w{2,}(-+\w+)*$/;

export const isUrl = (value: unknown): boolean => typeof value === "string" && URL_PATTERN.test(value);

export const isEmail = (value: unknown): boolean => typeof value === "string" && EMAIL_PATTERN.test(value);
