export { default } from './(tabs)/livestock';
