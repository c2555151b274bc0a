import { diskFull } from './diskFull'
import { type Source, SourceError } from './records'

export type SourceSetupOptions<Loaded> = {
  loader: { loadCatalog(source: Source): Promise<Loaded> }
  personalSources: { save(source: Source): Promise<unknown> }
  chosenSource: { set(source: Source): Promise<unknown> }
}

/** Connects to a source: nothing is remembered of one that did not load, or that the viewer left meanwhile. */
export function createSourceSetup<Loaded>({ loader, personalSources, chosenSource }: SourceSetupOptions<Loaded>) {
  return {
    /** `personal` means that the viewer entered the source on this TV. */
    async connect(source: Source, { personal, signal }: { personal: boolean; signal?: AbortSignal }): Promise<Loaded> {
      const stopIfCancelled = () => {
        if (signal?.aborted) throw new SourceError('network', 'Source loading cancelled.')
      }
      stopIfCancelled()
      const catalog = await loader.loadCatalog(source)
      stopIfCancelled()
      if (personal) {
        await personalSources.save(source).catch(error => {
          throw diskFull(error) ?? error
        })
      }
      stopIfCancelled()
      // The next start opens it. Where that can't be written down, as on a full disk, the household watches all the same.
      await chosenSource.set(source).catch(() => {})
      return catalog
    },
  }
}
