using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

// What a run pays, and how it ends.
public sealed partial class StageRun
{
    /// <summary>
    /// Pays what the client reports as earned since the last payment. The service limits it to what the run can have
    /// earned.
    /// </summary>
    /// <param name="totalGold">Gold of the whole run so far.</param>
    /// <param name="totalExperience">Experience of the whole run so far.</param>
    /// <param name="maxSaleGold">
    /// The most gold that the client can have added for drops that it has sold automatically.
    /// </param>
    public void PayNewEarnings(Ledger ledger, long totalGold, long totalExperience, long maxSaleGold = 0)
    {
        long possibleGold = Math.Clamp(totalGold, 0, RunLimits.GetMaxGold(this) + maxSaleGold);
        long possibleExperience = Math.Clamp(totalExperience, 0, RunLimits.GetMaxExperience(this));
        long newGold = Math.Max(0, possibleGold - PaidGold);
        long newExperience = Math.Max(0, possibleExperience - PaidExperience);

        ledger.Grant(gold, newGold);
        ledger.AddExperience(Hero, newExperience);
        RunLimits.AddPayment(this, newGold, newExperience);
        PaidGold += newGold;
        PaidExperience += newExperience;
        Db.Execute(
            $"UPDATE stage_run SET paid_gold = {PaidGold}, paid_exp = {PaidExperience} WHERE account = {Hero.Account}"
        );
    }

    /// <summary>
    /// Removes the potions that the player has used. The client reports how many are left. The number never rises.
    /// </summary>
    public void LowerPotionsTo(Ledger ledger, long remainingPotions)
    {
        long ownedPotions = ledger.AmountOf(hp_potion);
        long newlyUsed = ownedPotions - Math.Clamp(remainingPotions, 0, ownedPotions);
        ledger.Charge(hp_potion, newlyUsed);
        potionsTaken += (int)newlyUsed;
        Db.Execute($"UPDATE stage_run SET potions_taken = {potionsTaken} WHERE account = {Hero.Account}");
    }

    /// <summary>
    /// Ends the run: removes the used potions, pays the reward, deletes the run, and adds the result to the hero's
    /// record of the stage. Returns the row of this record for the reply.
    /// </summary>
    /// <param name="result">Result of the fight. Null if the mode keeps no record of results.</param>
    /// <param name="potions">Number of potions that were used in the whole run, including those that have already been
    /// removed.</param>
    /// <param name="pay">Pays the reward of the mode.</param>
    public ReplyRow End(Ledger ledger, KQ_StageResult? result, int potions = 0, Action? pay = null)
    {
        long potionsToRemove = Math.Max(0, (long)potions - potionsTaken);
        LowerPotionsTo(ledger, ledger.AmountOf(hp_potion) - potionsToRemove);
        pay?.Invoke();
        Delete(Db, Hero.Account);

        var record = Hero.Record.GetStageDB(Stage.a_iID)!;
        if (result != null)
        {
            AddResult(record, result.Value);
            Events.Raise(new RunEnded(this, result.Value, ledger));
        }

        Hero.Save();
        return StageRecords.RowOf(record);
    }

    /// <summary>
    /// Stops the payments of a hero's run, because the player leaves the stage. The run is not deleted: the player can
    /// enter the same field again in another channel, and continues the run there.
    /// </summary>
    internal static void NotePlayerLeft(Hero hero)
    {
        hero.Service.Db.Execute($"UPDATE stage_run SET settled = 1 WHERE character = {hero.Serial}");
        Buffs.EndConsumables(hero.Service.Db, hero.Account);
    }

    /// <summary>
    /// Adds a victory or failure to the record of a stage. After the first victory, the extra reward of the stage waits
    /// for the player.
    /// </summary>
    private void AddResult(KQ_StageDB record, KQ_StageResult result)
    {
        if (result.IsVictory())
        {
            // A sweep clears the stage several times at once. It cannot fail, so a failure always counts once.
            record.a_iSucceeded[(int)result] += Runs;
            record.a_timeLastClear = Hero.Service.Now;
            if (Stage.a_vExtraRewardDATA != null && record.a_eExtraRewardSTATE == KQ_ExtraRewardSTATE.none)
                record.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
        }
        else
        {
            record.a_iFailed++;
        }

        record.a_eResult = record.GetBestRank();
    }
}
