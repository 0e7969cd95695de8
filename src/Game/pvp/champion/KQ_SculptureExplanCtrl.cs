using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>What a touch on the champion's statue opens: his blessing beside the hall of honour.</summary>
public class KQ_SculptureExplanCtrl : KQ_Component
{
    /// <summary>By <see cref="KQ_ButtonState"/>.</summary>
    [Needed]
    public SceneObject?[] m_vButtons = [];

    [Needed]
    public Label m_vIncrement = null!,
        m_vChampion = null!;

    [Needed]
    public Sprite m_vFace = null!;

    [Needed]
    public CountdownLabel m_vRefreshTime = null!;

    [Needed]
    public KQ_HallOfHonorCtrl m_vHall = null!;

    private Callback? m_vApplyBuffDelegate;

    public enum KQ_ButtonState
    {
        can,
        cant,
    }

    public virtual void ResetSculptureExplan(Callback? vDelegate)
    {
        m_vApplyBuffDelegate = vDelegate;
        var vChampion = (CurrentScreen as KQ_SquareUI)?.a_vChampionCTRL.OrNull();
        m_vChampion.Text = vChampion?.a_strName ?? "";
        if (vChampion != null)
            m_vFace.SpriteName = KQ_UIBase.GetClassSprite(vChampion.a_eClassType);
        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, (int)KQ_BuffID.GodOfFight);
        if (vBuff?.GetOptionData(KQ_BuffOptionType.damage_up) is { } vBonus)
            ResetFormatKEY(m_vIncrement, "text_key_ui_arena_sculpture_buff_increment", (int)vBonus.a_fRate);
        ResetRefreshTime(Account.GetCharacterDB()?.a_vBuffCMD.GetBuffDB((int)KQ_BuffID.GodOfFight));
        m_vHall.ResetCTRL();
    }

    public void ResetButtonState()
    {
        m_vButtons.ShowOnly((int)(m_vRefreshTime.IsRunning ? KQ_ButtonState.cant : KQ_ButtonState.can));
        if (!m_vRefreshTime.IsRunning)
            ResetFormatKEY(m_vRefreshTime.Owner.Get<Label>(), "text_key_ui_arena_sculpture_buff_apply_now");
    }

    public void DoApplyBuff()
    {
        ExecDelegate(m_vApplyBuffDelegate);
        OnCloseCTRL();
    }

    public void DoApplyBuffFail() => ShowBriefMessage("text_key_ui_arena_sculpture_buff_warning");

    public void OnCloseCTRL() => CurrentScreen?.OnCloseSculptureExplanCTRL();

    private void ResetRefreshTime(KQ_BuffDB? vHeld)
    {
        m_vRefreshTime.Stop();
        if (vHeld?.GetCool() > 0)
            m_vRefreshTime.Run(vHeld.GetCool);
        ResetButtonState();
    }
}
