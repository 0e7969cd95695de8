namespace Orvane.Game;

/// <summary>
/// Added to the countdown before a player leaves a melee or free fight. Until it ends, the player's hero does not
/// attack automatically, and neither does this client's bot. A hit by another player cancels the countdown.
/// </summary>
public sealed class Truce : KQ_CompBase
{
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
        vTruce.SetBotFights(false);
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
