namespace Orvane.Game;

/// <summary>
/// Added to the countdown before a player leaves a melee or free fight. Until it ends, the player's hero does not
/// attack automatically, and neither does this client's bot while it is far enough from the hero. A hit cancels the
/// countdown.
/// </summary>
public sealed class Truce : KQ_CompBase
{
    /// <summary>Distance from which the bot cannot hit the hero.</summary>
    private const float SafeDistance = 4;

    private KQ_CharacterCtrl? m_vHero;
    private KQ_CharacterCtrl? m_vBot;

    /// <summary>Adds the truce to a countdown.</summary>
    /// <param name="vBot">The bot that this client controls, or null.</param>
    public static void Set(KQ_ChannelWaitingCtrl vCountdown, KQ_CharacterCtrl vHero, KQ_CharacterCtrl? vBot)
    {
        vCountdown.m_vReason.OrNull()?.Text = Localization.Get("text_key_melee_truce");
        var vTruce = vCountdown.Owner.GetOrAdd<Truce>();
        vTruce.m_vHero = vHero;
        vTruce.m_vBot = vBot;
        vHero.a_isAutoPlay = false;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!m_vHero.Exists() || !m_vBot.Exists())
            return;

        float fDistance = Vector3.Distance(m_vHero.Owner.Position, m_vBot.Owner.Position);
        SetBotFights(fDistance < SafeDistance);
    }

    /// <summary>Lets hero and bot attack again.</summary>
    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        m_vHero.OrNull()?.a_isAutoPlay = true;
        SetBotFights(true);
    }

    private void SetBotFights(bool bFights)
    {
        var vRecord = m_vBot.OrNull()?.a_vCharacterDB;
        vRecord?.a_eAutoType = bFights ? KQ_AutoPlayType.use_active : KQ_AutoPlayType.none;
    }
}
