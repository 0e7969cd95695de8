using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Popup that a click on the champion's statue opens. The player can get the champion's blessing here, and look at the
/// hall of honour.
/// </summary>
public class KQ_SculptureExplanCtrl : KQ_Component
{
    /// <summary>Buttons for the blessing, by <see cref="KQ_ButtonState"/>.</summary>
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

    /// <summary>Requests the blessing.</summary>
    private Callback? m_vApplyBuffDelegate;

    /// <summary>Whether the hero can get the blessing now, or has to wait for its cooldown.</summary>
    public enum KQ_ButtonState
    {
        can,
        cant,
    }

    /// <summary>Shows the champion, the blessing and the hall of honour.</summary>
    public virtual void ResetSculptureExplan(Callback? onRequestBlessing)
    {
        m_vApplyBuffDelegate = onRequestBlessing;
        var vChampion = (CurrentScreen as KQ_SquareUI)?.a_vChampionCTRL.OrNull();
        m_vChampion.Text = vChampion?.a_strName ?? "";
        if (vChampion != null)
            m_vFace.SpriteName = KQ_UIBase.GetClassSprite(vChampion.a_eClassType);

        const int Blessing = (int)KQ_BuffID.GodOfFight;
        var vBlessing = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, Blessing);
        var vBonus = vBlessing?.GetOptionData(KQ_BuffOptionType.damage_up);
        if (vBonus != null)
            ResetFormatKEY(m_vIncrement, "text_key_ui_arena_sculpture_buff_increment", (int)vBonus.a_fRate);

        // Show how long the hero has to wait until they can get the blessing again.
        var vLastBlessing = Account.GetCharacterDB()?.a_vBuffCMD.GetBuffDB(Blessing);
        ResetRefreshTime(vLastBlessing);
        m_vHall.ResetCTRL();
    }

    /// <summary>Shows whether the hero can get the blessing now.</summary>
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

    /// <summary>Shows how long the hero has to wait for the next blessing.</summary>
    /// <param name="vLastBlessing">The hero's last blessing, or null.</param>
    private void ResetRefreshTime(KQ_BuffDB? vLastBlessing)
    {
        m_vRefreshTime.Stop();
        if (vLastBlessing?.GetCool() > 0)
            m_vRefreshTime.Run(vLastBlessing.GetCool);

        ResetButtonState();
    }
}
