import { useEffect } from 'react';
import { hearOfOthers } from '@/lib/link/sync/sync';

/**
 * Has the phone hear of the farm's other phones as a paper's form opens: before it saves it asks whether that is in already.
 * No save waits for it.
 */
export const useOthersPapers = () => useEffect(() => void hearOfOthers(), []);
