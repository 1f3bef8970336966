declare module '*.png' {
  const picture: import('react-native').ImageRequireSource;
  export default picture;
}

/** In the browser: the file's address. */
declare module '*.woff2' {
  const address: string;
  export default address;
}
