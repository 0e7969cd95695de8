namespace Orvane.Game;

/// <summary>
/// Hides a button from new players. It appears when any hero of the account can enter a certain stage.
/// </summary>
public sealed class UnlockedByStage : KQ_SimpleComp, ILiveView
{
    [Needed]
    public SceneObject m_vButton = null!;

    [Needed]
    public int m_iStageID;

    /// <summary>True if members of a guild always see the button.</summary>
    public bool m_bForMembers;

    private bool IsAvailable => IsUnlocked(m_iStageID) || (m_bForMembers && Account.a_vGuild != null);

    /// <summary>Returns whether any hero of the account can enter a stage.</summary>
    public static bool IsUnlocked(int iStageID)
    {
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID);
        var vRequired = vStage?.a_vRequired;
        return vRequired == null || IsCleared(vRequired);
    }

    public void AddShownValues(ref StateHash hash) => hash.Add(IsAvailable);

    public void Redraw() => m_vButton.SetActive(IsAvailable);

    protected override void OnCreate()
    {
        base.OnCreate();
        Redraw();
    }

    // PERF: runs in every frame, so it does without LINQ, which would allocate memory.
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
