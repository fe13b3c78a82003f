/**
 * A text by which beginnings are compared, whatever their case. It is as long as before, unlike "İ" in small letters. Who
 * writes Turkish has "i" and "ı" for "İ" and "I", and others have no "ı".
 */
const smallLetters = (text: string): string => text.toLowerCase().replace(/i\u0307|ı/g, "i");

export default smallLetters;
