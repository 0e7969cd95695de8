namespace Orvane.Game;

/// <summary>Shows the portrait, name, level and health of a hero, such as the opponent in the arena.</summary>
public class KQ_RealTimeGaugeCtrl : KQ_Component
{
    [TextKey]
    private const string PlayerLevelKey = "text_key_arena_ready_realtime";

    [TextKey]
    private const string BotLevelKey = "text_key_arena_ready_ai";

    /// <summary>The hero that is shown.</summary>
    public KQ_CharacterCtrl? m_vTarget;

    /// <summary>Shows the health as a bar.</summary>
    public KQ_GaugeCtrl? m_vBar;

    /// <summary>Shows the level, and whether the hero is a player or a bot.</summary>
    public Label? m_vLevelLabel;

    /// <summary>Shows the nickname.</summary>
    public Label? m_vNameLabel;

    /// <summary>Shows the health as a number.</summary>
    public Label? m_vHPLabel;

    /// <summary>Shows the portrait of the hero's class.</summary>
    public Sprite? m_vCharFaceSprite;

    /// <summary>Shows the name, level and health of another hero.</summary>
    public void ResetTargetINFO(KQ_CharacterCtrl? vUnit)
    {
        if (!vUnit.Exists() || vUnit.a_vCharacterDB is not { a_vClassData: not null } vCharacter)
            return;

        Owner.SetActive(true);
        m_vTarget = vUnit;
        ResetLevelLabel(vUnit);
        m_vNameLabel.OrNull()?.Text = vUnit.a_strNickName;
        ResetHP();
        m_vBar.OrNull()?.Owner.SetActive(true);
        m_vCharFaceSprite.OrNull()?.SpriteName = vCharacter.a_strUIIcon;
    }

    public void ResetHP()
    {
        if (m_vTarget.Exists())
        {
            m_vBar.OrNull()?.InitValue(m_vTarget.a_iMaxHP == 0 ? 0 : (float)m_vTarget.a_iHP / m_vTarget.a_iMaxHP);
            NumberText.Show(m_vHPLabel, m_vTarget.a_iHP);
        }
    }

    public void ResetLevelLabel(KQ_CharacterCtrl? vUnit)
    {
        if (vUnit.Exists() && KQ_UIBase.a_vCurrentUI.OrNull() is KQ_PlayUI vStage)
            ResetFormatKEY(m_vLevelLabel, vStage.a_bUseNET ? PlayerLevelKey : BotLevelKey, GetLevel(vUnit.a_lEXP));
    }

    public int GetLevel(long lEXP) => KQ_LevelData.LevelOf(lEXP);

    protected override void OnFrame()
    {
        base.OnFrame();
        ResetHP();
    }
}
