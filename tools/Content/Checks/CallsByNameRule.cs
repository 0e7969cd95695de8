/*
 * Compares the source text of the game with its compiled assembly, which it reads by reflection.
 * Run first collects the static ScreenOperation values that IsLacking picks out, then searches
 * each .cs file under src/Game for quoted names of those operations, for openers whose template is
 * missing, and for operations named by a bare string. It belongs to the check phase because
 * HasAsset relies on the assets that the import phase has added.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Code may open a popup, or call a screen, whose class is still abstract or missing. From the day that the class is built, its
/// template and its operations must be there too.
/// </summary>
public sealed partial class CallsByNameRule : ContentStep
{
    private const BindingFlags Statics = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;

    private static readonly Assembly Game = typeof(GameAssembly).Assembly;

    public override ContentPhase Phase => ContentPhase.Check;

    public override void Run(ContentBuild build)
    {
        if (build.CodeFolder == null)
            return;
        var lacking = Game.GetTypes().SelectMany(type => type.GetFields(Statics)).SelectMany(OperationsIn).Where(IsLacking).ToList();
        foreach (string file in Directory.GetFiles(Path.Combine(build.CodeFolder, "src", "Game"), "*.cs", SearchOption.AllDirectories))
        {
            string code = File.ReadAllText(file);
            void Report(int place, string message) => build.Findings.Error(file, code.AsSpan(0, place).Count('\n') + 1, message);

            foreach (var (place, controller, path) in TemplatesOpened(code).Where(one => !build.HasAsset(one.Path, typeof(SceneObject))))
                Report(place, $"{controller} is built, but its template \"{path}\" is missing");
            // Only a name in quotes counts, and only its first occurrence in the file is reported.
            foreach (var (screen, name, _) in lacking.Where(operation => code.Contains($"\"{operation.Name}\"")))
                Report(code.IndexOf($"\"{name}\"", StringComparison.Ordinal), $"{screen} is built, but has no operation {name}");
            if (code.IndexOf($"{nameof(KQ_UIBase.RunIfOffered)}(\"", StringComparison.Ordinal) is >= 0 and var unnamed)
                Report(unnamed, $"Name the operation with nameof, or with a static {nameof(ScreenOperation)}");
        }
    }

    /// <summary>The paths of <see cref="KQ_Constant"/> that the code hands to an opener together with a class that is built.</summary>
    public static IEnumerable<(int Place, string Controller, string Path)> TemplatesOpened(string code) =>
        from call in OpenerCall().Matches(code)
        where Built(call.Groups["class"].Value) != null
        from constant in ConstantName().Matches(call.Groups["values"].Value)
        let path = typeof(KQ_Constant).GetField(constant.Value)?.GetValue(null) as string
        where path?.StartsWith("Prefabs/", StringComparison.Ordinal) == true
        select (call.Index, call.Groups["class"].Value, path);

    /// <summary>
    /// A screen that isn't built yet lacks nothing. An operation with a Step counts only if a row
    /// of StepTable for that step names a handler that KQ_AccountCtrl has.
    /// </summary>
    public static bool IsLacking(ScreenOperation operation) =>
        Built(operation.Screen) is { } screen && Operation.Named(screen, operation.Name).Length == 0
        && (operation.Step == null
            || StepTable.Rows.Any(row => row.Step == operation.Step && Operation.Named(typeof(KQ_AccountCtrl), row.Handler).Length > 0));

    /// <summary>
    /// Looks only in the namespace that has the assembly's own name. A class that is missing,
    /// abstract or no Component gives null.
    /// </summary>
    private static Type? Built(string name) =>
        Game.GetType($"{Game.GetName().Name}.{name}") is { IsAbstract: false } type && type.IsAssignableTo(typeof(Component)) ? type : null;

    private static IEnumerable<ScreenOperation> OperationsIn(FieldInfo field) =>
        field.FieldType == typeof(ScreenOperation) ? [(ScreenOperation)field.GetValue(null)!]
        : field.FieldType.IsAssignableTo(typeof(IEnumerable<ScreenOperation>)) ? (IEnumerable<ScreenOperation>)field.GetValue(null)!
        : [];

    /// <summary>
    /// In "Open&lt;Shop&gt;(KQ_Constant.m_strShop, 1)", class is "Shop" and values is
    /// "KQ_Constant.m_strShop, 1". The values end at the first ")" or ";".
    /// </summary>
    [GeneratedRegex(@"<(?<class>\w+)>\((?<values>[^;)]*)")]
    private static partial Regex OpenerCall();

    [GeneratedRegex(@"\bm_str\w+")]
    private static partial Regex ConstantName();
}
