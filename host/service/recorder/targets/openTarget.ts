/*
 * Picks the maker of a `Target` by `storage.kind`: the local one gets just the path, the other two
 * the whole narrowed record.
 */
import type { DvrStorage } from '../../../../src/dvr/records'
import { createLocalTarget } from './local'
import { createSmbTarget } from './smb'
import type { Target } from './target'
import { createWebdavTarget } from './webdav'

export function openTarget(storage: DvrStorage): Target {
  switch (storage.kind) {
    case 'local':
      return createLocalTarget(storage.path)
    case 'smb':
      return createSmbTarget(storage)
    case 'webdav':
      return createWebdavTarget(storage)
  }
}
