using Orvane.Service;

namespace Orvane.Scenarios;

public sealed partial class Scenario
{
    /// <summary>
    /// Starts the game of a player who has a hero already, and signs in. Above level 1 the hero is a veteran, with
    /// gear, skills, wealth and cleared stages to match. The nickname is also the name of the profile.
    /// </summary>
    /// <param name="scene">Where the player stands afterwards; none for wherever the login leads.</param>
    /// <param name="gold">Exactly so much, in place of what goes with the level.</param>
    /// <param name="items">Ids of items that lie in the bag.</param>
    /// <param name="prepare">Makes whatever else is wanted, in the service and before the sign-in. The hero is saved
    /// after it.</param>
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
        var player = Start(nickname);
        string device = player.Device.Id;
        InService(service =>
        {
            var hero = Veterans.CreatePlayer(service, nickname, level, device, slot);
            var ledger = new Ledger(service, hero.Account, "scenario");
            if (gold is { } amount)
            {
                ledger.Charge(KQ_ResourceType.gold, ledger.AmountOf(KQ_ResourceType.gold));
                ledger.Pay(KQ_ResourceType.gold, amount);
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

        player.Persist(() => player.ScenesSeen.SkipWhile(seen => seen != KQ_ResMGR.LoginScene).Count() > 1);
        if (scene != null)
            return player.GoTo(scene);
        player.Persist(() => !KQ_ResMGR.a_inst.a_bIsSwitching);
        return player;
    }
}
