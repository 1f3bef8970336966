/** An option of a row of buttons that is kept under its own label. */
export const named = <Name extends string>(name: Name) => ({ key: name, label: name });
