using Orvane.Content;

namespace Orvane.Tools.Tests;

public sealed class NamesInCodeTests
{
    [Theory]
    [InlineData("""Load("Prefabs/UI/a", "Prefabs/UI/", "Prefabs/b_" + i);""", "Prefabs/UI/a SceneObject")]
    [InlineData("""LoadScene("ui_scene_shop");""", "scenes/ui_scene_shop SceneObject")]
    [InlineData("""Sounds.Play(bWon ? "good" : "bad"); Find("child");""", "good SoundClip, bad SoundClip")]
    [InlineData("""vIcon.SpriteName = strKind == "gold" ? "coin" : IconOf("other");""", "coin Drawing")]
    public void Asset_names_in_code_are_recognised_by_their_spelling_or_context(string line, string demanded) =>
        Assert.Equal(
            demanded,
            string.Join(
                ", ",
                NamesInCodeRule
                    .FindNames(line)
                    .Where(found => found.Type != null)
                    .Select(found => $"{found.Name} {found.Type!.Name}")
            )
        );
}
