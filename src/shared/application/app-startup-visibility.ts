import { createContext, useContext } from 'react';

/** Whether what is inside can be seen yet: while the splash lies above, screens only load. */
export const AppStartupVisibility = createContext(true);

/** True once the splash is gone, for what must wait until then, such as asking for a permission. */
export const useAppStartupVisibility = () => useContext(AppStartupVisibility);
