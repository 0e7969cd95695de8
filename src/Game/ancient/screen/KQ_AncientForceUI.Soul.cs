namespace Orvane.Game;

// The soul buff: its button, its time, and the time for which it rests.
public partial class KQ_AncientForceUI
{
    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;

    /// <summary>Holds the button and the time.</summary>
    [Needed]
    public SceneObject m_vSoulBuff = null!;

    [Needed]
    public SceneObject m_vSoulBuffButton = null!,
        m_vBuffApplyEffect = null!;

    [Needed]
    public CountdownLabel m_vSoulBuffTime = null!;

    /// <summary>While it runs, and while it rests.</summary>
    public Colour[] m_vBuffTimeLabelColor = [];

    private enum SoulState
    {
        Running,
        Resting,
        Ready,
    }

    private static double SoulSeconds =>
        Account.GetCharacterDB()?.a_vBuffCMD is { } vBuffs
            ? vBuffs.GetBuff(AncientSoul)?.a_fDuration ?? vBuffs.GetBuffDB(AncientSoul)?.GetCool() ?? 0
            : 0;

    public static bool IsSoulBuffTime() => Account.GetCharacterDB()?.a_vBuffCMD.ContainsKey(AncientSoul) == true;

    public void OnAncientSoulBuff() =>
        AddPopup<KQ_AncientSoulBuffInfoCtrl>(KQ_Constant.m_strAncientSoulBuffInfoUI).OrNull()?.ResetCTRL();

    /// <summary>The light keeps nobody from going on.</summary>
    public void OnBuffEffect()
    {
        m_vBuffApplyEffect.SetActive(false);
        m_vBuffApplyEffect.SetActive(true);
        Start(GoOn());

        // The button of the soul has gone, and with it whatever the player could do there.
        IEnumerator GoOn()
        {
            while (IsInputLocked)
                yield return null;
            FocusOrder.MoveFocusTo(m_vAncientForceSkillCtrl.m_vSkillInfoButtons.Children[0]);
        }
    }

    public void OnBuffApply() => EquipItem();

    /// <summary>Only the applied set has a soul to call, and only until it is liberated.</summary>
    private void AncientChangeBuff() => m_vSoulBuff.SetActive(ShownForce is { a_bApplying: true, a_bLiberate: false });

    private IEnumerator CheckSoulBuffActive()
    {
        for (SoulState? eShown = null; ; )
        {
            var eState =
                IsSoulBuffTime() ? SoulState.Running
                : SoulSeconds > 0 ? SoulState.Resting
                : SoulState.Ready;
            if (eState != eShown)
            {
                CheckBuffable(eState);
                if (eShown != null)
                    EquipItem();

                eShown = eState;
            }

            yield return null;
        }
    }

    private void CheckBuffable(SoulState eState)
    {
        m_vSoulBuffButton.SetActive(eState == SoulState.Ready);
        m_vSoulBuffTime.Owner.SetActive(eState != SoulState.Ready);
        if (eState == SoulState.Ready)
            return;

        m_vSoulBuffTime.Owner.Get<Label>()!.Colour = m_vBuffTimeLabelColor[(int)eState];
        m_vSoulBuffTime.Key =
            eState == SoulState.Running ? "text_key_ancient_soul_runs" : "text_key_ancient_soul_rests";
        m_vSoulBuffTime.Run(static () => SoulSeconds);
    }
}
