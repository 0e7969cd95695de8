namespace Orvane.Game;

/// <summary>Icon at the bottom of the world map. Shows which kind of items a stage drops.</summary>
public sealed class StageIcon : KQ_SimpleComp
{
    private const float DimmedAlpha = 0.5f;

    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vNumber = null!;

    /// <summary>Shown if a daily mission asks for these items.</summary>
    [Needed]
    public SceneObject m_vHint = null!;

    private KQ_StageCtrl? m_vNode;

    /// <summary>Shows a stage of the current chapter.</summary>
    /// <param name="vNode">Node of the stage, or null to hide the icon.</param>
    /// <param name="strWantedIcon">
    /// Icon of the items for which a daily mission asks, or null. Icons of other items are dimmed.
    /// </param>
    public void Show(KQ_StageCtrl? vNode, string? strWantedIcon)
    {
        m_vNode = vNode;
        var vStage = vNode.OrNull()?.Record?.a_vStageData;
        Owner.SetActive(vStage != null);
        if (vStage == null)
            return;

        var isLocked = vNode!.IsLocked;
        var isWanted = strWantedIcon == vStage.a_strTabIcon;
        var isDimmed = isLocked || (strWantedIcon != null && !isWanted);
        m_vIcon.SpriteName = vStage.a_strTabIcon;
        m_vIcon.Effect = isLocked ? SpriteEffect.Grey : SpriteEffect.None;
        m_vIcon.Alpha = isDimmed ? DimmedAlpha : 1;
        m_vHint.SetActive(isWanted);
        NumberText.Show(m_vNumber, vStage.a_iMission);
        Owner.Get<Tooltip>().OrNull()?.Text = vStage.a_strNameKey ?? "";
    }

    /// <summary>Selects the stage, like a click on its node.</summary>
    public void Choose() => m_vNode.OrNull()?.DoDisableStageBtnSet();
}
