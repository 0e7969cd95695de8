namespace Orvane.Scenarios;

/// <summary>
/// Finds views that show the first hero or the last one instead of the selected one. In most other tests, there is only
/// one hero.
/// </summary>
public sealed class OtherHeroScenarios
{
    /// <summary>
    /// The rankings list all heroes. The others can show something else after each start: the chat its last tab, the
    /// stage a random mission, and the town the signs that are in the picture.
    /// </summary>
    private static readonly string[] ViewsThatMayDiffer =
    [
        "rankings",
        "chat",
        ViewUpdateScenarios.StageWindow,
        KQ_Constant.m_strSceneTown,
    ];

    [Fact]
    public void Views_of_the_selected_hero_depend_on_no_other_hero()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 40, prepare: (hero, _) =>
        {
            hero.JoinGuild("Nightjar");
            Service.Veterans.CreateHero(hero.Service, hero.Account, level: 25, slot: 1);
            Service.Characters.SelectHero(hero);
        });
        long burster = player.HeroRecord.a_lSerialNO;

        // Look at everything as the burster, and then as the saber.
        ReadViews(player);
        player.GoTo(KQ_ResMGR.CharacterScene).SelectHero("saber").Tap("start");
        var firstViews = ReadViews(player.WaitForTown());

        // Without the burster, everything must look the same. Restart the game, so that it forgets them.
        scenario.InService(service =>
        {
            service.Db.DeleteDependants("character", burster, except: "");
            service.Db.Execute($"DELETE FROM character WHERE serial = {burster}");
        });
        player = scenario.RestartGame(player).SignIn();
        var secondViews = ReadViews(player);

        Assert.All(firstViews, view => ViewUpdateScenarios.AssertSame(view.Value, secondViews[view.Key]));
    }

    private static Dictionary<string, ScreenState> ReadViews(Player player)
    {
        // A button under the pointer would look different.
        player.InputQueue.Move(Vector2.Zero);
        IEnumerable<object[]> views = ViewUpdateScenarios.Views;
        return views
            .Select(row => (string)row[0])
            .Except(ViewsThatMayDiffer)
            .ToDictionary(
                view => view,
                view =>
                {
                    ViewUpdateScenarios.Open(player, view);
                    return ScreenState.Of(player);
                }
            );
    }
}
