using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>The build finds the names of assets in the code of the game, and checks that these assets exist.</summary>
public sealed class NamesInCodeTests
{
    [Fact]
    public void A_complete_path_of_a_template_is_found()
    {
        // The second path is only a folder, and the third one is not complete. Templates have the type SceneObject.
        var names = FindNames("""Load("Prefabs/UI/a", "Prefabs/UI/", "Prefabs/b_" + i);""");

        Assert.Equal(["Prefabs/UI/a SceneObject"], names);
    }

    [Fact]
    public void The_name_of_a_scene_is_found() =>
        Assert.Equal(["scenes/ui_scene_shop SceneObject"], FindNames("""LoadScene("ui_scene_shop");"""));

    [Fact]
    public void All_sounds_that_a_line_can_play_are_found()
    {
        // The line also contains the name of an object, which is no sound.
        var names = FindNames("""Sounds.Play(bWon ? "good" : "bad"); Find("child");""");

        Assert.Equal(["good SoundClip", "bad SoundClip"], names);
    }

    [Fact]
    public void Only_the_name_that_a_sprite_gets_is_found()
    {
        // "gold" is only compared with something, and "other" is only passed to a method.
        var names = FindNames("""vIcon.SpriteName = strKind == "gold" ? "coin" : IconOf("other");""");

        Assert.Equal(["coin Drawing"], names);
    }

    /// <summary>Returns each name with the type of its asset.</summary>
    private static IEnumerable<string> FindNames(string line) =>
        NamesInCodeRule
            .FindNames(line)
            .Where(found => found.Type != null)
            .Select(found => $"{found.Name} {found.Type!.Name}");
}
