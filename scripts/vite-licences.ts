/*
 * Gathers licence texts during a build and emits them as one text asset. Runtime packages, asset
 * folders and icon sets each become an array with a heading first and its texts after it, so that
 * one step can join them all. Paths are relative, so the build has to run from the project's root.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const read = (...path: string[]) => readFileSync(join(...path), 'utf8')

/** Folders within packages whose files are delivered as they are, under licences of their own */
const assets = ['node_modules/pdfjs-dist/cmaps', 'node_modules/pdfjs-dist/wasm']
const iconSets = ['ph', 'mdi']

const noticesIn = (folder: string) =>
  readdirSync(folder, { withFileTypes: true })
    .filter((file) => file.isFile() && /^(licen[sc]e|notice|copying)/i.test(file.name))
    .map(({ name }) => read(folder, name))

/** The built files are minified and lose their comments: `licences.txt` beside them keeps the notices. */
export const licences = (): Plugin => ({
  name: 'licences',
  apply: 'build',
  generateBundle() {
    type Locked = Record<
      string,
      { version: string; license?: string; dev?: true; optional?: true; devOptional?: true }
    >
    const locked: Locked = JSON.parse(read('package-lock.json')).packages
    // The lock file lists the project itself under an empty key, which is skipped. A listed folder
    // that isn't installed makes `readdirSync` throw, and the build fails.
    const packages = Object.entries(locked)
      .filter(([folder, { dev, optional, devOptional }]) => folder && !dev && !optional && !devOptional)
      .map(([folder, { version, license }]) => [`${folder} ${version} (${license})`, ...noticesIn(folder)])
    const icons = iconSets.map((set) => {
      const { name, author, license } = JSON.parse(read('node_modules/@iconify-json', set, 'info.json'))
      return [`${name} (${license.spdx})`, `Copyright ${author.name}, ${license.url}`]
    })
    // The greedy pattern cuts up to the last `node_modules/`: `node_modules/a/node_modules/b 1.0.0
    // (MIT)` becomes `b 1.0.0 (MIT)`.
    const source = [...packages, ...assets.map((folder) => [folder, ...noticesIn(folder)]), ...icons]
      .map(([name, ...texts]) => `===== ${name.replace(/^.*node_modules\//, '')}\n\n${texts.join('\n\n')}`)
      .join('\n\n')
    this.emitFile({ type: 'asset', fileName: 'licences.txt', source })
  },
})
