// Says how much JavaScript each screen loads before it can be used, against its budget: npm run size
import { measureScreens } from './screenSizes.mjs'

const screens = await measureScreens()
for (const { name, size, budget, isFirst } of screens) {
  console.log(
    `${name.padEnd(24)}${size.toFixed(1).padStart(6)} of ${budget} KB ${isFirst ? 'from nothing' : ''}`,
  )
}
const problems = screens.flatMap(({ name, problems }) => problems.map((problem) => `${name} ${problem}.`))
if (!screens.some(({ name }) => name === 'LoginView')) problems.push('The build has no sign-in screen.')
if (problems.length > 0) {
  console.error(problems.join('\n'))
  process.exit(1)
}
