using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// The raid that a player fights with bots as companions. The player chooses a card of the stage, which decides what
/// kind of gear a victory brings.
/// </summary>
[RulesFor(KQ_StageType.raid)]
internal sealed class RaidRules : RunRules
{
    [Answers(KQ_API.kq_bot_rivival)]
    public static Reply ReviveCompanion(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        var run = StageRun.Find(call.Service, account);
        Refusal.ThrowUnless(run != null && run.Stage.a_eType == KQ_StageType.raid);

        var ledger = call.LedgerOf(account);
        ledger.Charge(odin, KQ_AccountCtrl.BotRevivalPrice, KQ_AccountCtrl.NotEnoughOdinForBot);
        return new Reply().AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// Draws the items that a victory in the raid will bring. Before the start, the player has chosen one of the
    /// stage's cards, which are rows of the shop. It decides the kind, the number and the possible grades of the items.
    /// </summary>
    protected override PromisedReward CreateReward(RunRequest request)
    {
        var card = GetChosenCard(request);
        var possibleItems = GetItemsOfCard(request.Hero, card);
        int prizeGroup = card.Draw;
        var possibleGrades = Prize.GetGroup(request.Hero.Service, prizeGroup);

        // The higher the rank of a card, the more items it brings.
        int itemCount = card.Rank;
        var items = Enumerable.Range(0, itemCount).Select(_ => DrawItem());

        // The items are stored as JSON until the victory.
        return new(Goods: [], ItemRows: [.. items.Select(item => Items.RowOf(item).Node.ToString())]);

        KQ_GearItem DrawItem()
        {
            var row = possibleItems[LocalRandom.Range(0, possibleItems.Count)];
            return Items.CreateItem(row, Prize.DrawOne(possibleGrades).Grade!.Value);
        }
    }

    /// <summary>
    /// Returns the card that the player has chosen. Each difficulty of the raid has cards of its own.
    /// </summary>
    private static ShopRow GetChosenCard(RunRequest request)
    {
        // The client names the card by the group of prizes that it draws from.
        int prizeGroup = request.Choice;
        int difficulty = request.Stage.a_iMission;
        return FindShopRows(request, KQ_ShopTabType.raid, difficulty).FirstOrDefault(row => row.Draw == prizeGroup)
            ?? throw new Refusal();
    }

    protected override void OnWon(StageRun run, Ledger ledger)
    {
        if (run.Stage.a_iMission >= (int)KQ_RaidStageDifficulty.hard)
            ledger.SendMail(new Mail("text_key_mail_raid_reward", ticket_P, 1));
    }

    /// <summary>Returns the set gear for the hero's class that is of the card's kind.</summary>
    private static List<KQ_ItemData> GetItemsOfCard(Hero hero, ShopRow card) =>
        KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
            .Where(row => row.a_iSetGroup > 0 && hero.Record.CheckClassCode(row.a_iClassCode))
            .Where(row => RewardKindOf(row.a_eEquipPartID) == KQ_RaidConfig.KindOf(card.Id))
            .ToList();

    private static KQ_RaidRewardKindType RewardKindOf(KQ_EquipPart part) =>
        part switch
        {
            KQ_EquipPart.weapon => KQ_RaidRewardKindType.weapon,
            KQ_EquipPart.shoulder or KQ_EquipPart.gauntlet => KQ_RaidRewardKindType.subweapon,
            KQ_EquipPart.amulet or KQ_EquipPart.earring or KQ_EquipPart.ring => KQ_RaidRewardKindType.accessories,
            _ => KQ_RaidRewardKindType.armor,
        };
}
