namespace Orvane.Game;

/// <summary>
/// The popup that asks who wants to play, if several players use this device. They can also begin as a new player.
/// </summary>
public class PlayerChoiceCtrl : KQ_SimpleComp
{
    [Needed]
    public ListView m_vList = null!;

    private Action<long>? m_onChosen;

    /// <summary>
    /// Lists the players. The keyboard focus starts on the first one, unless they are signed in on another device: they
    /// may be playing there, and would have to stop.
    /// </summary>
    /// <param name="vPlayers">Rows with a "Player" number, a "Name" and "On Other Device".</param>
    /// <param name="onChosen">Gets the number of the player, or <see cref="SignInCalls.NewPlayer"/>.</param>
    public void ShowPlayers(IReadOnlyList<JsonNode> vPlayers, Action<long> onChosen)
    {
        m_onChosen = onChosen;
        m_vList.Show(vPlayers, (Button vRow, JsonNode vPlayer) =>
        {
            vRow.Owner.Find<Label>().OrLogged(this)?.Text = KQ_JSONCtrl.Get(vPlayer, "Name", "");
            var isOnOtherDevice = KQ_JSONCtrl.GetINT(vPlayer, "On Other Device") != 0;

            // The guard keeps the focus from starting here, so that Enter alone doesn't end the other game.
            vRow.Owner.Get<MisclickGuard>()!.Enabled = isOnOtherDevice;
            vRow.Chosen = vPlayer == vPlayers[0] && !isOnOtherDevice;
            vRow.Clicked.Clear();
            vRow.Clicked.Add(CreateChooseCallback(vPlayer));
        });
    }

    public void ChooseNewPlayer() => Choose(SignInCalls.NewPlayer);

    /// <summary>Closes the popup and reports who was chosen, only once even if several keys were pressed.</summary>
    public void Choose(long lPlayer)
    {
        var onChosen = m_onChosen;
        m_onChosen = null;
        CurrentScreen?.DestroyUI(Owner);
        onChosen?.Invoke(lPlayer);
    }

    private Callback CreateChooseCallback(JsonNode vPlayer) =>
        new(this, nameof(Choose), KQ_JSONCtrl.GetLONG(vPlayer, "Player"));
}
