using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Gives a hero what a test needs, before the player signs in. Use these methods in the parameter "prepare" of
/// <see cref="Scenario.StartHero"/>.
/// </summary>
/// <example><code>
/// scenario.StartHero(level: 20, prepare: (hero, _) => hero.Give(KQ_EquipPart.ring, KQ_ItemGradeType.legend));
/// </code></example>
public static class HeroSetup
{
    /// <summary>Puts an item into the hero's bag. The class of the hero can equip it.</summary>
    public static KQ_GearItem Give(this Hero hero, KQ_EquipPart part, KQ_ItemGradeType grade)
    {
        // Take another row of the item table each time, so that the items are not all the same.
        var rows = hero.FindGear(part);
        int variant = hero.Record.a_vITEMs.Count * 3 % rows.Count;
        return hero.Give(rows[variant], grade);
    }

    /// <summary>Puts an item with this row of the item table into the hero's bag.</summary>
    public static KQ_GearItem Give(this Hero hero, KQ_ItemData row, KQ_ItemGradeType grade) =>
        hero.Give(Items.CreateItem(row, grade));

    public static KQ_GearItem Give(this Hero hero, KQ_GearItem item)
    {
        bool isInBag = LedgerOf(hero).GrantItem(hero, item);
        Assert.True(isInBag, "The bag is full.");
        return item;
    }

    /// <summary>Puts one weapon of each given grade into the hero's bag.</summary>
    public static void GiveWeapons(this Hero hero, params IEnumerable<KQ_ItemGradeType> grades)
    {
        foreach (var grade in grades)
            hero.Give(KQ_EquipPart.weapon, grade);
    }

    /// <summary>Fills the rest of the hero's bag with items of the lowest grade.</summary>
    public static void FillBag(this Hero hero, KQ_EquipPart part)
    {
        while (!hero.Record.IsFullInventory())
            hero.Give(part, KQ_ItemGradeType.normal);
    }

    /// <summary>Pays or charges the player, so that they then have exactly this amount.</summary>
    public static void SetAmount(this Hero hero, KQ_ResourceType type, long amount) =>
        Scenario.SetAmounts(LedgerOf(hero), (type, amount));

    /// <summary>Replaces all mail of the player with one that holds this item.</summary>
    public static void ReplaceMailWith(this Hero hero, KQ_GearItem item)
    {
        hero.DeleteMail();
        LedgerOf(hero).SendMail(Mail.WithItem(item));
    }

    /// <summary>Deletes all mail of the player.</summary>
    public static void DeleteMail(this Hero hero) =>
        Mailbox.GetMails(hero.Service, hero.Account).ForEach(LedgerOf(hero).DeleteMail);

    /// <summary>Makes the player a member of this guild, which is founded if it doesn't exist yet.</summary>
    public static void JoinGuild(this Hero hero, string guild) =>
        Guilds.JoinOrCreate(hero.Service, hero.Account, guild);

    /// <summary>Creates another player, whose game isn't running, and makes them a friend of this one.</summary>
    public static void AddFriend(this Hero hero, string nickname, int level, byte slot = 0)
    {
        var friend = Veterans.CreatePlayer(hero.Service, nickname, level, device: nickname, slot);
        Friends.AddFriendship(hero.Service, friend.Account, hero.Account);
    }

    /// <summary>
    /// Returns the rows of all gear that the item book lists for this part of the body, and that the class of the hero
    /// can equip.
    /// </summary>
    public static List<KQ_ItemData> FindGear(this Hero hero, KQ_EquipPart part) =>
        KQ_ItemData.a_vBookItemData.FindAll(row =>
            row.a_eEquipPartID == part && hero.Record.CheckClassCode(row.a_iClassCode)
        );

    private static Ledger LedgerOf(Hero hero) => new(hero.Service, hero.Account, "scenario");
}
