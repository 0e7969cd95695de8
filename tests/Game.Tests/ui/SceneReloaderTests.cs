using Orvane.Dev;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests a tool for developers: when they change a layout or a text, the running game shows the change at once.
/// </summary>
public sealed class SceneReloaderTests : IDisposable
{
    private const string Scene = "dev_sample";

    private readonly TempFolder content = new();
    private readonly GameClient game = new();
    private readonly SceneReloader reloader;
    private string shownErrors = "";

    public SceneReloaderTests()
    {
        foreach (string folder in (string[])["scenes", "templates", "text"])
            Directory.CreateDirectory(Path.Combine(content.Path, folder));
        game.AddLayouts(("scenes/" + Scene, "<scene><label name='title' text='Old title' /></scene>"));
        Scenes.Load(Scene);
        reloader = new SceneReloader(Scene, content.Path, errors => shownErrors = errors);
    }

    private string Title => Scenes.Find<Label>()!.Text;

    public void Dispose()
    {
        game.Dispose();
        content.Dispose();
    }

    [Fact]
    public void A_changed_layout_is_loaded_while_its_scene_is_open()
    {
        content.Write($"scenes/{Scene}.xml", "<scene><label name='title' text='New title' /></scene>");
        WaitUntil(() => Title == "New title");
    }

    [Fact]
    public void A_popup_gets_its_changed_layout_even_if_the_game_has_loaded_the_old_one()
    {
        const string Popup = "popup_sample";
        content.Write($"templates/{Popup}.xml", $"<object name='{Popup}'><label text='Old' /></object>");
        WaitUntil(() => TextOfPopup() == "Old");

        content.Write($"templates/{Popup}.xml", $"<object name='{Popup}'><label text='New' /></object>");
        WaitUntil(() => TextOfPopup() == "New");

        static string? TextOfPopup() => KQ_ResMGR.a_inst.Load<SceneObject>(Popup)?.Find<Label>()?.Text;
    }

    [Fact]
    public void A_changed_text_appears_without_a_new_build()
    {
        Assert.Equal("Cancel", Localization.Get("text_key_ui_cancel"));

        content.Write("text/common.csv", "key,한국어,English\ntext_key_ui_cancel,그만,\"Stop, please\"\n");

        WaitUntil(() => Localization.Get("text_key_ui_cancel") == "Stop, please");
    }

    [Fact]
    public void A_layout_with_a_mistake_is_reported_and_the_old_scene_stays_open()
    {
        // The name of an attribute is misspelt, in the second line of the file.
        game.ExpectError("titel");
        content.Write($"scenes/{Scene}.xml", "<scene>\n<label name='title' titel='New title' /></scene>");
        WaitUntil(() => shownErrors.StartsWith($"scenes/{Scene}(2): "));
        Assert.Equal("Old title", Title);

        // The message disappears when the mistake is corrected.
        content.Write($"scenes/{Scene}.xml", "<scene>\n<label name='title' text='New title' /></scene>");
        WaitUntil(() => Title == "New title");
        Assert.Equal("", shownErrors);
    }

    [Fact]
    public void A_text_with_an_open_quote_is_reported_and_changes_no_other_text()
    {
        // The quote in the second line has no end.
        game.ExpectError("text/common.csv(2)");
        content.Write("text/common.csv", "key,한국어,English\ntext_key_ui_cancel,그만,\"Stop\ntext_key_ui_ok,예,Yes\n");
        WaitUntil(() => shownErrors.StartsWith("text/common.csv(2): "));

        // All texts are still those of the last build.
        Assert.Equal("Cancel", Localization.Get("text_key_ui_cancel"));
        Assert.Equal("Yes", Localization.Get("text_key_ui_ok"));
    }

    private void WaitUntil(Func<bool> condition) =>
        game.WaitFor(() =>
        {
            reloader.Update();
            return condition();
        });
}
