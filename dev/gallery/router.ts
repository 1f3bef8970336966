/** Stands for the router: the gallery is one page, from which nothing leads away. */
export const router = { back: () => {} };
export const useFocusEffect = () => {};
export const useIsFocused = () => true;
export const useNavigation = () => ({});
export const usePathname = () => '/';
