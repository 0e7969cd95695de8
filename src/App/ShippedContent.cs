using System.Runtime.CompilerServices;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.App;

/// <summary>Opens the content that is installed with the program.</summary>
internal static class ShippedContent
{
    private const string TextTable = "KQ_LOCALIZATION";

    /// <summary>Opens the content that the game needs before it can download anything.</summary>
    public static void OpenBuiltIn()
    {
        // Layouts can only use components of assemblies that are loaded.
        RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);

        string file = Path.Combine(Options.ContentFolder, Assets.BuiltInName);
        if (!File.Exists(file))
            throw new FileNotFoundException($"{file} is missing; ./play makes it.");

        Bundle.Open(file);
    }

    /// <summary>Loads the game's texts and selects a language.</summary>
    public static void LoadTexts(string language)
    {
        const string emptyTable = "key";

        Localization.Load(Assets.Find<TextAsset>(TextTable)?.Text ?? emptyTable);
        Localization.Language = language;
    }

    /// <summary>
    /// Opens everything at once, for developers who open a scene directly or draw the gallery: the content that players
    /// get through the patcher, the developer scenes, and the texts.
    /// </summary>
    public static void OpenAll(Options options)
    {
        string folder = Path.Combine(Options.ContentFolder, "Assets");
        foreach (string file in Directory.GetFiles(folder).Order(StringComparer.Ordinal))
            Bundle.Open(file);

        DevContent.Open(Options.ContentFolder);
        LoadTexts(options.Language);
        if (options.Quality != null)
            Quality.Level = options.Quality.Value;
    }
}
