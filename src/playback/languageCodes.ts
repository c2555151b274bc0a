// Players name a track's language by two letters, by three, or with a region. These codes make them comparable.

const TWO_LETTERS: ReadonlyMap<string, string> = new Map(
  (
    'ara ar bul bg cat ca ces cs cze cs chi zh zho zh dan da deu de ger de ell el gre el eng en spa es est et fas fa ' +
    'per fa fin fi fil tl tgl tl fra fr fre fr gle ga heb he hin hi hrv hr hun hu ind id isl is ice is ita it jpn ja ' +
    'kor ko lit lt lav lv msa ms may ms nld nl dut nl nor no nob nb nno nn pol pl por pt ron ro rum ro rus ru slk sk ' +
    'slo sk slv sl srp sr swe sv tam ta tel te tha th tur tr ukr uk urd ur vie vi ben bn pan pa guj gu mar mr kan kn ' +
    'mal ml sqi sq alb sq mkd mk mac mk bos bs eus eu baq eu glg gl cym cy wel cy afr af swa sw amh am som so hye hy ' +
    'arm hy kat ka geo ka aze az kaz kk uzb uz mon mn nep ne sin si khm km lao lo mya my bur my'
  )
    .match(/\w+ \w+/g)
    ?.map(pair => pair.split(' ') as [string, string]),
)

/** Undetermined, uncoded, several, and none at all. */
const NO_LANGUAGE = ['', 'und', 'mis', 'mul', 'zxx']

export function languageCode(tag: string | null | undefined): string | null {
  const [code = ''] = (tag ?? '').trim().toLowerCase().split(/[-_]/, 1)
  return NO_LANGUAGE.includes(code) ? null : (TWO_LETTERS.get(code) ?? code)
}
