using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// The sprites and templates that cells name must exist, and for a stage's scene "stage_X" its place
/// "Prefabs/Places/X".
/// </summary>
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

    protected override void Check()
    {
        var paths = Build.Assets.Select(asset => asset.Path).ToHashSet();
        var names = paths.Select(path => Path.GetFileName(path)).ToHashSet();
        HashSet<string> reported = [];
        foreach (var row in Tables.All.SelectMany(rows => rows))
        {
            foreach (var (column, text) in row.Cells)
            {
                string? lacking =
                    SpriteColumns.Contains(column) && !names.Contains(text) ? "sprite"
                    : text.StartsWith("Prefabs/", StringComparison.Ordinal) && !paths.Contains(text) ? "template"
                    : column == "strScenePath" && !paths.Contains(text.Replace("stage_", "Prefabs/Places/"))
                        ? "place for the scene"
                    : null;
                if (lacking != null && reported.Add(text))
                    Build.Findings.Error(row.File, row.Line, $"There is no {lacking} \"{text}\"");
            }
        }

        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            Require(
                Tables.Levels.Contains(stage["strChartPath"]),
                stage,
                $"No row of tables/levels is of the level \"{stage["strChartPath"]}\""
            );
        }
    }
}
