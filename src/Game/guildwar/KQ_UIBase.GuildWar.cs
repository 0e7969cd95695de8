/*
 * Keeps the screen's references to its guild war popups and chooses the scene after a battle.
 */
namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_GuildWarResultCtrl? m_vGuildWarResultCTRL;
    protected KQ_GuildWarStatePopupCtrl? m_vGuildWarStatePopupCtrl;

    public KQ_GuildWarResultCtrl? a_vGuildWarPopupCTRL
    {
        get => m_vGuildWarResultCTRL.OrNull();
        set => m_vGuildWarResultCTRL = value;
    }

    public KQ_GuildWarStatePopupCtrl? a_vGuildWarStatePopupCtrl
    {
        get => m_vGuildWarStatePopupCtrl.OrNull();
        set => m_vGuildWarStatePopupCtrl = value;
    }

    /// <summary>Opens the guild screen after a territory battle, and the town after any other stage.</summary>
    public virtual void OpenGuildTerritory(KQ_StageType eType)
    {
        // Static, so the choice outlasts the scene change below.
        KQ_GuildChartDataMgr.m_eShowInnerFrame = KQ_GuildInnerFrameKind.Battle;
        // If the mode isn't a WarMode, the cast gives null and the town loads; Home is also the
        // town unless overridden.
        KQ_ResMGR.a_inst.LoadScene((StageMode.Get(eType) as WarMode)?.Home ?? KQ_Constant.m_strSceneTown);
    }
}
