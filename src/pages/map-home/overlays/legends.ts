/** What the colours of a layer mean. */
export interface Legend {
  title: string
  classes: (readonly [text: string, colour: string])[]
}

/**
 * Entries are parted by spaces and text from colour by "#", so a class text can hold neither.
 * "0-5#FFFFFF" becomes ["0-5", "#FFFFFF"].
 */
const legend = (title: string, classes: string): Legend => ({
  title,
  classes: classes.split(' ').map((entry) => {
    const [text, colour] = entry.split('#')
    return [text, `#${colour}`]
  }),
})

/** The colours are those of the map server's styles. */
export const ice = legend(
  '冰区(mm)',
  '0-5#FFFFFF 5-10#B4B4B4 10-15#FFFF00 15-20#FF9696 20-30#C800FF 30-40#C86400 40-50#00FF00 >50#FF0000',
)
/**
 * The space that ends the first string matters: without it "41#FF00FF" and "43#6600CC" would merge
 * into one entry, and class 43 would be lost.
 */
export const wind = legend(
  '风区(m/s)',
  '<=23.5#CCFFCC 25#FF9BC8 27#FFC896 29#C0C0C0 31#00FF00 33#00FFFF 35#99CCFF 37#FFFF00 39#FF6600 41#FF00FF ' +
    '43#6600CC 45#C80064 50#FF0000 >50#0000FF',
)
export const birds = legend('鸟害', '1级#B2FEFC 2级#FFFFA3 3级#F89EF8')
export const galloping = legend('舞动', '0级(非)#FFFFFF 1级(弱)#A8D5C2 2级(中)#FFFFA3 3级(强)#F89EF8')
export const lightning = legend(
  '雷区',
  'A级别#CCCCCC B1级别#3C82FF B2级别#57B6A9 C1级别#F7E637 C2级别#F39C35 D1级别#FF00FF D2级别#B22D7D',
)
export const pollution = legend(
  '污区',
  'C0级别#FFCC33 C1级别#E8E098 C2级别#F3E64B D1级别#99BF7B D2级别#65984B E1级别#C57BAA E2级别#A5337F',
)
