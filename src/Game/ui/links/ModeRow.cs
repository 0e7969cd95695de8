namespace Orvane.Game;

/// <summary>
/// Base class of rows that take the player to a kind of stage. They show the player's dungeon keys for it.
/// </summary>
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

    // Larger amounts are shown in thousands, such as "1,000K".
    private const long ShortenedFrom = 1_000_000;

    /// <summary>
    /// Returns the dungeon key that this kind of stage needs. Returns null if it needs none, or if it has opening
    /// hours.
    /// </summary>
    public static KQ_ResourceType? DungeonKeyOf(KQ_StageType eType)
    {
        var vMode = StageMode.Get(eType);
        if (vMode.ScheduleType != null)
            return null;

        var bNeedsKey = vMode.Price is not (KQ_ResourceType.count or KQ_ResourceType.gold);
        return bNeedsKey ? vMode.Price : null;
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.AddOpenModes();
        hash.AddWealth();
    }

    public abstract void Redraw();

    /// <summary>Shows "Move" on the button, or when the stage opens.</summary>
    /// <param name="eSchedule">Schedule of the stage, or null to show no time.</param>
    protected void ShowMoveCaption(Label? vLabel, KQ_BattleScheduleType? eSchedule)
    {
        var strOpeningTime = eSchedule == null ? "" : KQ_LinkResourceData.GetEventStageTime(eSchedule.Value);
        ResetFormatKEY(vLabel, strOpeningTime == "" ? MoveKey : OpensAtKey, strOpeningTime);
    }

    /// <summary>Shows how many dungeon keys the player has and can have.</summary>
    /// <param name="vMax">Shown if the player cannot have more.</param>
    protected void ShowDungeonKeys(KQ_ResourceType eType, Sprite? vIcon, Label? vCount, Label? vMax)
    {
        if (KQ_ResourceData.GetData(eType) is not { } vRow)
            return;

        vIcon.OrNull()?.Owner.SetActive(true);
        vIcon.OrNull()?.SpriteName = vRow.a_strIconKey;

        var lAmount = Account.GetResources(eType);
        vCount.OrNull()?.Owner.SetActive(true);
        if (lAmount >= ShortenedFrom)
            ResetFormatKEY(vCount, ThousandsKey, lAmount / 1000, vRow.a_iCountMAX);
        else
            ResetFormatKEY(vCount, AmountKey, lAmount, vRow.a_iCountMAX);

        vMax.OrNull()?.Owner.SetActive(lAmount >= vRow.a_iCountMAX);
    }
}
