// Runs before each of package.json's commands: on a Node that is too old they would end in a stack trace. An old one has to
// read this file, so it's written in its words.
const needed = require('../package.json').engines.node.replace('>=', '');
const { node } = process.versions;
if (node.localeCompare(needed, 'en', { numeric: true }) < 0) {
  console.error('Tavrel needs Node ' + needed + ' or newer, and this is Node ' + node + '.');
  process.exit(1);
}
