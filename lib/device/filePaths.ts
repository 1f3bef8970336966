/** A name may hold "#" or "%", which mean something else in an address; slashes part folders. */
export const encodePath = (name: string) => name.split('/').map(encodeURIComponent).join('/');

export const folderOf = (address: string) => address.slice(0, address.lastIndexOf('/'));
