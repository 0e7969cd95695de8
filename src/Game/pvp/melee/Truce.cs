namespace Orvane.Game;

/// <summary>
/// On a countdown that a blow calls off. While it stands, its hero starts no fight by himself, and his own shadow lets
/// him go once it cannot reach him.
/// </summary>
public sealed class Truce : KQ_CompBase
{
    private const float Reach = 4;

    private KQ_CharacterCtrl? m_vHero,
        m_vShadow;

    public static void Set(KQ_ChannelWaitingCtrl vCountdown, KQ_CharacterCtrl vHero, KQ_CharacterCtrl? vShadow)
    {
        vCountdown.m_vReason.OrNull()?.Text = Localization.Get("text_key_melee_truce");
        var vTruce = vCountdown.Owner.GetOrAdd<Truce>();
        (vTruce.m_vHero, vTruce.m_vShadow) = (vHero, vShadow);
        vHero.a_isAutoPlay = false;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vHero.Exists() && m_vShadow.Exists())
            Arm(Vector3.Distance(m_vHero.Owner.Position, m_vShadow.Owner.Position) < Reach);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        m_vHero.OrNull()?.a_isAutoPlay = true;
        Arm(true);
    }

    private void Arm(bool bFights) =>
        m_vShadow.OrNull()?.a_vCharacterDB?.a_eAutoType = bFights ? KQ_AutoPlayType.use_active : KQ_AutoPlayType.none;
}
