namespace Orvane.Game;

/// <summary>A row that leads to a kind of stage, and tells the keys that the player has for it.</summary>
public abstract class ModeRow : KQ_SimpleComp, ILiveView
{
    [TextKey]
    private const string MoveKey = "text_key_move";

    [TextKey]
    private const string OpensAtKey = "text_key_ui_contents_move_plunder_time";

    [TextKey]
    private const string AmountKey = "text_key_ui_format_val_per_val";

    [TextKey]
    private const string ThousandsKey = "text_key_ui_million_K";

    private const long ShortenedFrom = 1_000_000;

    /// <summary>None for the places that go by the timetable, or take no key.</summary>
    public static KQ_ResourceType? DungeonKeyOf(KQ_StageType eType) =>
        StageMode.Get(eType)
            is { ScheduleType: null, Price: var eKey and not (KQ_ResourceType.count or KQ_ResourceType.gold) }
            ? eKey
            : null;

    public void AddShownValues(ref StateHash hash)
    {
        hash.AddOpenModes();
        hash.AddWealth();
    }

    public abstract void Redraw();

    /// <summary>A closed place says when it opens.</summary>
    protected void ShowMove(Label? vLabel, KQ_StageType eType)
    {
        var strStart = KQ_LinkResourceData.ScheduleWhileClosed(eType) is { } eSchedule
            ? KQ_LinkResourceData.GetEventStageTime(eSchedule)
            : "";
        ResetFormatKEY(vLabel, strStart == "" ? MoveKey : OpensAtKey, strStart);
    }

    protected void ShowKeys(KQ_ResourceType eType, Sprite? vIcon, Label? vCount, Label? vMax)
    {
        if (KQ_ResourceData.GetData(eType) is not { } vRow)
            return;

        vIcon.OrNull()?.Owner.SetActive(true);
        vIcon.OrNull()?.SpriteName = vRow.a_strIconKey;

        var lAmount = Account.GetResources(eType);
        var bShort = lAmount >= ShortenedFrom;
        vCount.OrNull()?.Owner.SetActive(true);
        ResetFormatKEY(vCount, bShort ? ThousandsKey : AmountKey, bShort ? lAmount / 1000 : lAmount, vRow.a_iCountMAX);
        vMax.OrNull()?.Owner.SetActive(lAmount >= vRow.a_iCountMAX);
    }
}
