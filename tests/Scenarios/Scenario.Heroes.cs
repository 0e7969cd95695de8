using Orvane.Service;

namespace Orvane.Scenarios;

public sealed partial class Scenario
{
    /// <summary>
    /// Starts the game for a player who already has a hero, and signs in. A hero above level 1 has gear, skills, wealth
    /// and cleared stages that match the level. The nickname is also the name of the profile.
    /// </summary>
    /// <param name="scene">The scene to go to after the login, or null to stay where the login leads.</param>
    /// <param name="gold">The exact amount of gold, or null for the amount that matches the level.</param>
    /// <param name="items">Ids of the items to put into the bag.</param>
    /// <param name="prepare">
    /// Makes further changes to the hero. It runs in the service before the sign-in, and the hero is saved afterwards.
    /// </param>
    public Player StartHero(
        string? scene = null,
        int level = 1,
        long? gold = null,
        int[]? items = null,
        Action<Hero, Ledger>? prepare = null,
        string nickname = "Aldric",
        byte slot = 0
    )
    {
        var player = StartGame(nickname);
        string device = player.Device.Id;
        InService(service =>
        {
            var hero = Veterans.CreatePlayer(service, nickname, level, device, slot);
            var ledger = new Ledger(service, hero.Account, "scenario");
            if (gold is { } amount)
            {
                ledger.Charge(KQ_ResourceType.gold, ledger.AmountOf(KQ_ResourceType.gold));
                ledger.Grant(KQ_ResourceType.gold, amount);
            }

            foreach (int id in items ?? [])
            {
                var row = KQ_ItemData.GetItemData(id)
                    ?? throw new ArgumentException($"There is no item {id}.", nameof(items));
                ledger.GrantItem(
                    hero,
                    Items.CreateItem(row, row.a_iSetGroup == 0 ? KQ_ItemGradeType.normal : KQ_ItemGradeType.ancient)
                );
            }

            prepare?.Invoke(hero, ledger);
            hero.Save();
        });

        player.WaitForSignIn();
        if (scene != null)
            return player.GoTo(scene);
        player.AcceptQuestionsUntil(() => !KQ_ResMGR.a_inst.a_bIsSwitching);
        return player;
    }
}
