/**
 * Fills what the cattle's records lack from the cattle register's own web service, and says how many it changed. No
 * login for that service can be given yet, so there is nothing to ask it.
 */
export const fillFromBcmsLive = async (_force = false) => 0;
