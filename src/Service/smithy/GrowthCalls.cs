namespace Orvane.Service;

/// <summary>
/// Raised while a hero uses up items to level up another one. Listeners add to <see cref="Bonus"/> what guilds give to
/// the experience of items of this kind.
/// </summary>
public sealed record GrowthBonusRequested(Hero Hero, KQ_ItemTabType Tab)
{
    public GrowthBonus Bonus { get; set; }
}

/// <summary>Web calls that level up an item by using up others.</summary>
internal static class GrowthCalls
{
    [Migration("free_growth")]
    internal const string Tables =
        "CREATE TABLE free_growth (character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE)";

    /// <summary>Characters of the longest item serial with its comma.</summary>
    private const int MaxSerialLength = 20;

    /// <summary>
    /// Levels up an item by using up to ten others, its material. In the tutorial, the player gets the material for
    /// free.
    /// </summary>
    [Answers(KQ_API.kq_item_grow)]
    private static Reply Grow(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        const long noItem = 0;
        long[] materialSerials =
        [
            .. Enumerable
                .Range(1, Growth.MaxMaterials)
                .Select(number => call.Long($"lMatSerialNo{number}"))
                .Where(serial => serial != noItem),
        ];

        bool isTutorial = call.Byte("btTutorial") != 0;
        if (!isTutorial)
            return GrowWithOwnItems(call, hero, target, materialSerials);

        // The tutorial shows one item as the material, but the hero doesn't own it.
        Refusal.ThrowUnless(call.Byte("btMatCnt") == 1 && materialSerials.Length == 0);
        return GrowInTutorial(call, hero, target);
    }

    /// <summary>Levels up an item with a list of others, which can be as long as the bag is large.</summary>
    [Answers(KQ_API.kq_item_grow_new)]
    private static Reply GrowFromList(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        Refusal.ThrowUnless(call.Byte("btTutorial") == 0);
        int maxLength = hero.Record.GetInventoryMaxCount() * MaxSerialLength;
        return GrowWithOwnItems(call, hero, target, call.Longs("strMatIDs", maxLength));
    }

    /// <summary>
    /// Levels up an item with the material that the tutorial only shows, and that the hero doesn't own. Each hero can
    /// do this once. If the tutorial is repeated, the reply shows the unchanged item, so that the player can finish it.
    /// </summary>
    private static Reply GrowInTutorial(WebCall call, Hero hero, KQ_GearItem target)
    {
        // The client counts each reply for missions, even if the tutorial is repeated. So the service does the same.
        var ledger = call.LedgerOf(hero.Account);
        Missions.AddProgress(call.Db, hero.Account, KQ_MissionConditionType.gear_levelup);

        // The table has the heroes who have done this. "OR IGNORE" inserts nothing if the hero is one of them.
        int insertedRows = call.Db.Execute($"INSERT OR IGNORE INTO free_growth (character) VALUES ({hero.Serial})");
        bool isFirstTime = insertedRows == 1;
        if (!isFirstTime)
            return Smithy.SaveAndReply(new Reply(), ledger, hero, target);

        var material = KQ_TutorialCtrl.CreateFreeMaterial(hero.Slot)!;
        return Grow(call, ledger, hero, target, [material], isFree: true);
    }

    /// <summary>
    /// Uses up the named items and levels up the target. Materials beyond the highest level are accepted too: the
    /// client rounds the bonus down more often than the service, so it can offer one item too many.
    /// </summary>
    private static Reply GrowWithOwnItems(WebCall call, Hero hero, KQ_GearItem target, long[] serials)
    {
        Refusal.ThrowUnless(serials.Length > 0 && serials.Length == call.Byte("btMatCnt"));
        Missions.AddProgress(call.Db, hero.Account, KQ_MissionConditionType.gear_levelup, serials.Length);
        var ledger = call.LedgerOf(hero.Account);
        KQ_GearItem[] materials = [.. serials.Select(serial => Smithy.RemoveMaterial(ledger, hero, target, serial))];
        return Grow(call, ledger, hero, target, materials, isFree: false);
    }

    /// <summary>Charges the price in gold or odin, and adds the experience of the materials to the target.</summary>
    private static Reply Grow(
        WebCall call,
        Ledger ledger,
        Hero hero,
        KQ_GearItem target,
        KQ_GearItem[] materials,
        bool isFree
    )
    {
        Refusal.ThrowUnless(Growth.CanGrow(target));
        bool payWithOdin = call.Byte("btCash") != 0;
        var currency = payWithOdin ? KQ_ResourceType.odin : KQ_ResourceType.gold;
        ledger.Charge(currency, isFree ? 0 : Growth.GetPrice(target, materials, payWithOdin));

        var bonusRequest = new GrowthBonusRequested(hero, target.a_vItemData!.a_eTabType);
        Events.Raise(bonusRequest);
        Growth.AddExperience(target, Growth.GetMaterialExperience(materials, bonusRequest.Bonus));
        return Smithy.SaveAndReply(new Reply(), ledger, hero, target);
    }
}
