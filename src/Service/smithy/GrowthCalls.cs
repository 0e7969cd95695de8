namespace Orvane.Service;

/// <summary>A hero is growing an item of that tab; whoever keeps the guilds' records adds what they give.</summary>
public sealed record GrowthBonusRequested(Hero Hero, KQ_ItemTabType Tab)
{
    public GrowthBonus Bonus { get; set; }
}

/// <summary>Feeding items to another.</summary>
internal static class GrowthCalls
{
    [Migration("free_growth")]
    internal const string Tables =
        "CREATE TABLE free_growth (character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE)";

    private const int LongestSerial = 20;

    [Answers(KQ_API.kq_item_grow)]
    private static Reply Grow(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        long[] serials =
        [
            .. Enumerable.Range(1, Growth.MostMaterials).Select(place => call.Long($"lMatSerialNo{place}")),
        ];
        Missions.Count(call.Db, hero.Account, KQ_MissionConditionType.gear_levelup, call.Byte("btMatCnt"));
        if (call.Byte("btTutorial") == 0)
            return Consume(call, hero, target, [.. serials.Where(serial => serial != 0)]);

        // The lesson's material is only shown, never owned, so it feeds but once. A lesson that was broken off can
        // still be ended.
        Refusal.ThrowUnless(call.Byte("btMatCnt") == 1 && Array.TrueForAll(serials, serial => serial == 0));
        var plainest = Smithy.PlainGear(hero, target.a_vItemData!.a_eKind).MinBy(row => row.a_iCoreLevel)
            ?? throw new Refusal();
        var ledger = call.LedgerOf(hero.Account);
        return call.Db.Execute($"INSERT OR IGNORE INTO free_growth (character) VALUES ({hero.Serial})") == 1
            ? Feed(call, ledger, hero, target, [KQ_ItemBase.CreateItem<KQ_GearItem>(plainest)!], free: true)
            : Smithy.Changed(new Reply(), ledger, hero, target);
    }

    [Answers(KQ_API.kq_item_grow_new)]
    private static Reply GrowFromList(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        Refusal.ThrowUnless(call.Byte("btTutorial") == 0);
        return Consume(call, hero, target, call.Longs("strMatIDs", hero.Record.GetInventoryMaxCount() * LongestSerial));
    }

    // A material beyond the cap is taken too: the organiser rounds the bonus down more often, and so may offer one too
    // many.
    private static Reply Consume(WebCall call, Hero hero, KQ_GearItem target, long[] serials)
    {
        Refusal.ThrowUnless(serials.Length > 0 && serials.Length == call.Byte("btMatCnt"));
        var ledger = call.LedgerOf(hero.Account);
        return Feed(
            call,
            ledger,
            hero,
            target,
            [.. serials.Select(serial => Smithy.UseUp(ledger, hero, target, serial))],
            free: false
        );
    }

    private static Reply Feed(
        WebCall call,
        Ledger ledger,
        Hero hero,
        KQ_GearItem target,
        KQ_GearItem[] materials,
        bool free
    )
    {
        Refusal.ThrowUnless(Growth.CanGrow(target));
        bool withOdin = call.Byte("btCash") != 0;
        ledger.Charge(
            withOdin ? KQ_ResourceType.odin : KQ_ResourceType.gold,
            free ? 0 : Growth.Price(target, materials, withOdin)
        );
        var asked = new GrowthBonusRequested(hero, target.a_vItemData!.a_eTabType);
        Events.Raise(asked);
        Growth.AddExperience(target, Growth.ExperienceOf(materials, asked.Bonus));
        return Smithy.Changed(new Reply(), ledger, hero, target);
    }
}
