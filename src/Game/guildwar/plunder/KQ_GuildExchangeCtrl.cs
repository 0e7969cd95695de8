/*
 * Shows the player's plunder points, their worth in exchanges and the mystery keys held, and sends
 * the exchange request. ResetInfo draws everything from the account's current values, so the
 * callback of the request and Redraw only have to call it again.
 */
using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Popup in which the player exchanges plunder points for mystery keys. This is not possible during the plunder.
/// </summary>
public class KQ_GuildExchangeCtrl : KQ_SimpleComp, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Guild/popup_guild_exchange";

    /// <summary>[0] the exchange button, [1] its disabled look.</summary>
    [Needed]
    public SceneObject[] m_vExchangeButtons = [];

    [Needed]
    public Label m_vExpain = null!,
        m_vPlunderPoint = null!,
        m_vPointToKeyValue = null!,
        m_vMysteryKEY = null!;

    /// <summary>
    /// The war state counts as a shown value because ResetInfo picks the enabled or disabled button
    /// by it.
    /// </summary>
    public void AddShownValues(ref StateHash hash)
    {
        hash.Add((long)KQ_AccountCtrl.a_eWarState);
        hash.Add(Account.a_vGuildPersonalInfo.a_iPlunderPoint);
        hash.Add(Account.GetResources(KQ_ResourceType.mysterybox_key));
    }

    public void Redraw() => ResetInfo();

    /// <summary>
    /// The request names no amount. The reply brings the remaining points and the new resources,
    /// which the account stores.
    /// </summary>
    public void OnPointToKey() =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_PLUNDERPOINT_EXCHANGE(CreateEventDelegate(this, nameof(OnResponseExchange)))
        );

    public void OnResponseExchange()
    {
        Sounds.Play("ui_reward");
        ResetInfo();
    }

    /// <summary>Shows the player's points, and how many keys they buy.</summary>
    public void ResetInfo()
    {
        int iPoints = Account.a_vGuildPersonalInfo.a_iPlunderPoint;
        var (fPointsPerExchange, fKeysPerExchange) = Plunder.ExchangeRate;
        // Only whole exchanges count: 250 points at 100 per exchange give 2. A rate below 1 gives
        // 0, since its cast to long would make the divisor zero.
        long lExchanges = fPointsPerExchange >= 1 ? iPoints / (long)fPointsPerExchange : 0;
        bool bCanExchange = lExchanges >= 1 && KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Territory;
        ResetFormatKEY(m_vExpain, "text_key_ui_terripoint_exchange_explain", fPointsPerExchange, fKeysPerExchange);
        m_vExchangeButtons.ShowOnly(bCanExchange ? 0 : 1);
        ResetWealth(m_vPlunderPoint, iPoints);
        ResetWealth(m_vPointToKeyValue, lExchanges);
        ResetWealth(m_vMysteryKEY, Account.GetResources(KQ_ResourceType.mysterybox_key));
    }
}
