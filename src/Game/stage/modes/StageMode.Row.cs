namespace Orvane.Game;

// What lists, prices, records and bonuses say of a kind of stage.
internal abstract partial class StageMode
{
    /// <summary>Its name in lists. A kind that nothing leads to by name has none.</summary>
    public virtual string TitleKey => "";

    public virtual IMAGE_TYPE? Icon => null;

    /// <summary>
    /// What entering takes: its key, as a rule, or gold. It is <c>count</c> where it costs nothing, or what the mode's
    /// own menu asks for.
    /// </summary>
    public virtual KQ_ResourceType Price => KQ_ResourceType.count;

    /// <summary>Tells whoever has too little of that.</summary>
    public string NotEnoughTextKey =>
        Price == KQ_ResourceType.gold ? "text_key_error_gold_shortage" : "text_key_ui_warning_need_key";

    /// <summary>How much of that a run takes: one key, unless the mode says otherwise. For gold it must.</summary>
    public virtual long PriceOf(KQ_StageData vRow) => Price == KQ_ResourceType.count ? 0 : 1;

    /// <summary>The drops of the floor or battle before stay in the hero's hands.</summary>
    public virtual bool KeepsEarlierDrops => false;

    /// <summary>A victory is written into the hero's record.</summary>
    public virtual bool RecordsClears => true;

    /// <summary>The bit by which the target of a bonus names this kind.</summary>
    public virtual byte BonusTarget => 0;

    /// <summary>Its monsters leave gold, experience and items, but no stones.</summary>
    public virtual bool HasMonsterDrops => false;

    /// <summary>Raises what it pays.</summary>
    public virtual KQ_BuffOptionType? RewardBuff => null;

    /// <summary>An empty record of a hero's progress in one of its stages.</summary>
    public virtual KQ_StageDB? NewRecord() => new();

    /// <summary>
    /// Whether a bonus of that type has something to add to here. Hot times raise what monsters leave.
    /// </summary>
    public bool CanUse(KQ_EventType eBonus) =>
        HasMonsterDrops
            ? eBonus != KQ_EventType.hottime_advancestone
            : eBonus is < KQ_EventType.hottime_goldboost or > KQ_EventType.hottime_itemgraderate;

    /// <summary>The label of the running bonuses that stands there speaks of this kind.</summary>
    public virtual bool OwnsBonusLabel(KQ_HotTimeType ePlace) => false;

    /// <summary>How much of a reward that buff has added.</summary>
    public int GetBuffBonus(int iTotal) =>
        RewardBuff is { } eBuff
        && Account.GetCharacterDB()?.a_vBuffCMD.GetBuffOptionRate(eBuff, KQ_StatType.AP) is { } fRate and not 0
            ? (int)KQ_Util.GetIncreasedValue(iTotal, fRate)
            : 0;
}
