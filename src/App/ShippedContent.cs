using System.Runtime.CompilerServices;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.App;

/// <summary>Opens the bundles that lie beside the program.</summary>
internal static class ShippedContent
{
    private const string Texts = "KQ_LOCALIZATION";

    public static void OpenBuiltIn()
    {
        // Layouts find their components only in assemblies that are loaded.
        RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);
        string file = Path.Combine(Options.ContentFolder, Assets.BuiltInName);
        if (!File.Exists(file))
            throw new FileNotFoundException($"{file} is missing; ./play makes it.");
        Bundle.Open(file);
    }

    public static void LoadTexts(string language)
    {
        Localization.Load(Assets.Find<TextAsset>(Texts)?.Text ?? "key");
        Localization.Language = language;
    }

    /// <summary>
    /// For looking at content: all that a player would get through the patcher, the developers' scenes, and the texts.
    /// </summary>
    public static void OpenAll(Options options)
    {
        foreach (
            string file in Directory
                .GetFiles(Path.Combine(Options.ContentFolder, "Assets"))
                .Order(StringComparer.Ordinal)
        )
        {
            Bundle.Open(file);
        }
        DevContent.Open(Options.ContentFolder);
        LoadTexts(options.Language);
        Quality.Level = options.Quality ?? Quality.Level;
    }
}
