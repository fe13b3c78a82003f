// Only a name that apps may require; the runtime services are in rtsVoca.
export default { lib: {} };
