namespace Orvane.Game;

/// <summary>
/// Keeps a button, or whatever else would only confuse a newcomer, away until the account has a hero who may enter the
/// stage that it belongs to.
/// </summary>
public sealed class UnlockedByStage : KQ_SimpleComp, ILiveView
{
    [Needed]
    public SceneObject m_vButton = null!;

    [Needed]
    public int m_iStageID;

    /// <summary>Who is in a guild has it in any case.</summary>
    public bool m_bForMembers;

    private bool IsDue => IsUnlocked(m_iStageID) || (m_bForMembers && Account.a_vGuild != null);

    public static bool IsUnlocked(int iStageID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID)?.a_vRequired is not { } vRequired
        || IsCleared(vRequired);

    public void AddShownValues(ref StateHash hash) => hash.Add(IsDue);

    public void Redraw() => m_vButton.SetActive(IsDue);

    protected override void OnCreate()
    {
        base.OnCreate();
        Redraw();
    }

    // PERF: asked in every frame, and a query with a lambda would allocate.
    private static bool IsCleared(KQ_StageData vStage)
    {
        for (byte btSlot = 0; Account.IsValidSLOT(btSlot); btSlot++)
        {
            if (Account.GetCharDB(btSlot)?.HasCleared(vStage) == true)
                return true;
        }

        return false;
    }
}
