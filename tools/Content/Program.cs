using Orvane.Content;
using Orvane.Game;
using Orvane.Tools;

// Programs are built into build/bin/PROJECT/any.
string repository = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));
string source = Path.Combine(repository, "content");
string output = Path.Combine(repository, "build", "content");

switch (args)
{
    case [] or ["build"]:
        return Shortage.Tell(() =>
        {
            var build = new ContentBuild(source, output) { CodeFolder = repository };
            build.Run();
            foreach (var finding in build.Findings)
                Console.WriteLine(finding);
            return build.Findings.HasErrors ? 1 : 0;
        });
    case ["fields", var component]:
        return FieldList.Print(component, Console.Out) ? 0 : 1;
    case ["sheet", .. var request]:
        using (new Client())
        {
            KQ_GlobalChartMGR.a_inst.LoadNow(output + KQ_ChartMGR.m_strCHART_PATH);
            return CharacterSheet.Print(request, Console.Out) ? 0 : 1;
        }
    default:
        Console.WriteLine("build          make build/content from content/, as far as something has changed");
        Console.WriteLine("fields CLASS   list what a layout can set on a component");
        Console.WriteLine(CharacterSheet.Usage);
        return 2;
}
