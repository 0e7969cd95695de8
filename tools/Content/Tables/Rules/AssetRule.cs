using Orvane.Game;

namespace Orvane.Content;

internal sealed class AssetRule : TableRule
{
    private static readonly string[] SpriteColumns =
    [
        "strIcon",
        "strSubIcon",
        "strIconKey",
        "strIconSprite",
        "strUIIcon",
        "strStageImageNameKey",
        "strTabIcon",
        "strNpcSprite",
        "strSpriteName",
    ];

    public static string TemplateOfScene(string scene) => scene.Replace("stage_", "Prefabs/Places/");

    protected override void Check()
    {
        var paths = Build.Assets.Select(asset => asset.Path).ToHashSet();
        var names = paths.Select(path => Path.GetFileName(path)).ToHashSet();

        HashSet<string> reportedNames = [];
        foreach (var row in Tables.AllTables.SelectMany(rows => rows))
        {
            foreach (var (column, text) in row.Cells)
            {
                if (FindKindOfMissingAsset(column, text) is { } kind && reportedNames.Add(text))
                    Report(row, $"There is no {kind} \"{text}\"");
            }
        }

        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            string? level = stage["strChartPath"];
            Require(Tables.Levels.Contains(level), stage, $"No row of tables/levels belongs to the level \"{level}\"");
        }

        string? FindKindOfMissingAsset(string column, string text)
        {
            if (SpriteColumns.Contains(column) && !names.Contains(text))
                return "sprite";
            if (text.StartsWith("Prefabs/", StringComparison.Ordinal) && !paths.Contains(text))
                return "template";
            if (column == "strScenePath" && !paths.Contains(TemplateOfScene(text)))
                return "place for the scene";
            return null;
        }
    }
}
