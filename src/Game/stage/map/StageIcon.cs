namespace Orvane.Game;

/// <summary>One stage in the row under the map: the kind of gear that it drops.</summary>
public sealed class StageIcon : KQ_SimpleComp
{
    private const float Dimmed = 0.5f;

    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vNumber = null!;

    /// <summary>Shown while a daily mission asks for these drops.</summary>
    [Needed]
    public SceneObject m_vHint = null!;

    private KQ_StageCtrl? m_vNode;

    /// <param name="strWanted">The icon of what the mission asks for; none without one.</param>
    public void Show(KQ_StageCtrl? vNode, string? strWanted)
    {
        m_vNode = vNode;
        var vStage = vNode.OrNull()?.Record?.a_vStageData;
        Owner.SetActive(vStage != null);
        if (vStage == null)
            return;

        var bLocked = vNode!.IsLocked;
        m_vIcon.SpriteName = vStage.a_strTabIcon;
        m_vIcon.Effect = bLocked ? SpriteEffect.Grey : SpriteEffect.None;
        m_vIcon.Alpha = bLocked || (strWanted != null && strWanted != vStage.a_strTabIcon) ? Dimmed : 1;
        m_vHint.SetActive(strWanted == vStage.a_strTabIcon);
        NumberText.Show(m_vNumber, vStage.a_iMission);
        Owner.Get<Tooltip>().OrNull()?.Text = vStage.a_strNameKey ?? "";
    }

    public void Choose() => m_vNode.OrNull()?.DoDisableStageBtnSet();
}
