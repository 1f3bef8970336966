/** Builds every scheduled reminder anew. */
export async function rescheduleDeadlineNotifications() {}
