using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>The build finds the names of assets in the code of the game, and checks that these assets exist.</summary>
public sealed class NamesInCodeTests
{
    [Fact]
    public void A_complete_path_of_a_template_is_found_in_a_line_of_code()
    {
        // The second path is only a folder, and the third one is incomplete.
        var templates = FindNames<SceneObject>("""Load("Prefabs/UI/box", "Prefabs/UI/", "Prefabs/row_" + i);""");

        Assert.Equal(["Prefabs/UI/box"], templates);
    }

    /// <summary>Scenes are in the folder "scenes".</summary>
    [Fact]
    public void The_name_of_a_scene_is_found_in_a_line_of_code() =>
        Assert.Equal(["scenes/ui_scene_shop"], FindNames<SceneObject>("""LoadScene("ui_scene_shop");"""));

    [Fact]
    public void All_sounds_that_a_line_of_code_can_play_are_found()
    {
        // "child" is the name of an object, and not of a sound.
        var sounds = FindNames<SoundClip>("""Sounds.Play(bWon ? "good" : "bad"); Find("child");""");

        Assert.Equal(["good", "bad"], sounds);
    }

    [Fact]
    public void Only_the_picture_that_a_line_of_code_shows_is_found()
    {
        // "gold" is only compared with something, and "other" is only passed to a method.
        var pictures = FindNames<Drawing>("""vIcon.SpriteName = strKind == "gold" ? "coin" : IconOf("other");""");

        Assert.Equal(["coin"], pictures);
    }

    /// <summary>Returns the names of all assets in a line of code. All of them must have the given type.</summary>
    private static IEnumerable<string> FindNames<T>(string line)
    {
        var assets = NamesInCodeRule.FindNames(line).Where(found => found.Type != null).ToList();
        Assert.All(assets, asset => Assert.Equal(typeof(T), asset.Type));
        return assets.Select(asset => asset.Name);
    }
}
