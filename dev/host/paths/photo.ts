import type { UploadPhoto } from '@/lib/link/waiting/photos';
import { keepFile } from '../files';
import type { Answer } from '../host';

export const photo: Answer<UploadPhoto> = (host, { receiptId, imageBase64 }, { farm }) => ({
  path: keepFile(host, farm, `${receiptId}.jpg`, Buffer.from(imageBase64, 'base64')),
});
