using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Turns the player's plunder points into mystery keys, outside the hours of the plunder.</summary>
public class KQ_GuildExchangeCtrl : KQ_SimpleComp, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Guild/popup_guild_exchange";

    /// <summary>The button, and its look when it cannot be used.</summary>
    [Needed]
    public SceneObject[] m_vExchangeButtons = [];

    [Needed]
    public Label m_vExpain = null!,
        m_vPlunderPoint = null!,
        m_vPointToKeyValue = null!,
        m_vMysteryKEY = null!;

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add((long)KQ_AccountCtrl.a_eWarState);
        hash.Add(Account.a_vGuildPersonalInfo.a_iPlunderPoint);
        hash.Add(Account.GetResources(KQ_ResourceType.mysterybox_key));
    }

    public void Redraw() => ResetInfo();

    public void OnPointToKey() =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_PLUNDERPOINT_EXCHANGE(CreateEventDelegate(this, nameof(OnResponseExchange)))
        );

    public void OnResponseExchange()
    {
        Sounds.Play("ui_reward");
        ResetInfo();
    }

    public void ResetInfo()
    {
        var (iPoints, (fPrice, fKeys)) = (Account.a_vGuildPersonalInfo.a_iPlunderPoint, Plunder.Rate);
        var lKeys = fPrice >= 1 ? iPoints / (long)fPrice : 0;
        ResetFormatKEY(m_vExpain, "text_key_ui_terripoint_exchange_explain", fPrice, fKeys);
        m_vExchangeButtons.ShowOnly(lKeys >= 1 && KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Territory ? 0 : 1);
        ResetWealth(m_vPlunderPoint, iPoints);
        ResetWealth(m_vPointToKeyValue, lKeys);
        ResetWealth(m_vMysteryKEY, Account.GetResources(KQ_ResourceType.mysterybox_key));
    }
}
