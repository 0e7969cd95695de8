/*
 * Runs the command that the arguments name and returns the exit code: 0 for success, 1 for a
 * failed command and 2 for an unknown one. Without arguments it builds the content.
 */
using Orvane.Content;
using Orvane.Game;
using Orvane.Tools;

// The repository is four levels above the folder of the program, so this depends on how deep the
// build output lies.
string repository = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));
string sourceFolder = Path.Combine(repository, "content");
string outputFolder = Path.Combine(repository, "build", "content");

switch (args)
{
    case [] or ["build"]:
        return Shortage.RunTool(BuildContent);
    case ["fields", var component]:
        return FieldList.Print(component, Console.Out) ? 0 : 1;
    case ["sheet", .. var request]:
        using (new Client())
        {
            // CharacterSheet looks up its rows in this shared instance, so the tables must be
            // loaded first.
            KQ_GlobalChartMGR.a_inst.LoadNow(outputFolder + KQ_ChartMGR.m_strCHART_PATH);
            return CharacterSheet.Print(request, Console.Out) ? 0 : 1;
        }
    default:
        Console.WriteLine("build          build the content that has changed, from content/ into build/content/");
        Console.WriteLine("fields CLASS   list the fields of a component that a layout can set");
        Console.WriteLine(CharacterSheet.Usage);
        return 2;
}

int BuildContent()
{
    var build = new ContentBuild(sourceFolder, outputFolder) { RepositoryFolder = repository };
    build.Run();
    foreach (var finding in build.Findings)
        Console.WriteLine(finding);
    return build.Findings.HasErrors ? 1 : 0;
}
