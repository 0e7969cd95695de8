namespace Orvane.Game;

// Name, price, records and bonuses of a mode.
internal abstract partial class StageMode
{
    /// <summary>Text key of the name. Empty if no list or link contains the mode.</summary>
    public virtual string TitleKey => "";

    /// <summary>Icon of the mode, or null.</summary>
    public virtual IMAGE_TYPE? Icon => null;

    /// <summary>
    /// What a run costs: mostly a dungeon key. <c>count</c> if it costs nothing, or if the menu of the mode asks for
    /// the price.
    /// </summary>
    public virtual KQ_ResourceType Price => KQ_ResourceType.count;

    /// <summary>
    /// Amount of the price. For a dungeon key, the table of resources says how many a run costs.
    /// </summary>
    public virtual long PriceOf(KQ_StageData vRow) => KQ_ResourceData.GetData(Price)?.a_iCostCount ?? 0;

    /// <summary>True if the hero keeps the items of earlier stages, such as the floors of a tower.</summary>
    public virtual bool KeepsEarlierDrops => false;

    /// <summary>True if the hero's record counts victories.</summary>
    public virtual bool RecordsClears => true;

    /// <summary>Bit of this mode in the targets of a bonus event.</summary>
    public virtual byte BonusTarget => 0;

    /// <summary>True if monsters drop gold, experience and items.</summary>
    public virtual bool HasMonsterDrops => false;

    /// <summary>Buff that raises the rewards of this mode, or null.</summary>
    public virtual KQ_BuffOptionType? RewardBuff => null;

    /// <summary>Creates an empty record of a hero's progress in a stage. Null if the mode has no records.</summary>
    public virtual KQ_StageDB? NewRecord() => new();

    /// <summary>
    /// True if a bonus event has an effect in this mode. Events for gold, experience and items raise only what monsters
    /// drop.
    /// </summary>
    public bool CanUse(KQ_EventType eBonus)
    {
        if (HasMonsterDrops)
            return eBonus != KQ_EventType.hottime_advancestone;

        return eBonus is < KQ_EventType.hottime_goldboost or > KQ_EventType.hottime_itemgraderate;
    }

    /// <summary>True if a label for running bonus events belongs to this mode.</summary>
    public virtual bool OwnsBonusLabel(KQ_HotTimeType ePlace) => false;

    /// <summary>Part of a reward that the mode's buff has added.</summary>
    /// <param name="iTotal">The reward, including that part.</param>
    public int GetBuffBonus(int iTotal)
    {
        if (RewardBuff is not { } eBuff)
            return 0;

        var fRate = Account.GetCharacterDB()?.a_vBuffCMD.GetBuffOptionRate(eBuff, KQ_StatType.AP) ?? 0;
        return fRate == 0 ? 0 : (int)KQ_Util.GetIncreasedValue(iTotal, fRate);
    }
}
