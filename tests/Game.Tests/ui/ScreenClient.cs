namespace Orvane.Game.Tests;

/// <summary>
/// A client on an empty menu screen, "scenes/menu". There is also an empty scene without a menu, "scenes/without_menu".
/// </summary>
public sealed class ScreenClient : GameClient
{
    /// <summary>How long opening animations take at most.</summary>
    public const float SettleSeconds = 0.3f;

    /// <param name="controller">The class of the screen.</param>
    public ScreenClient(string controller = nameof(KQ_UIBase))
    {
        AddLayouts(
            (
                "scenes/menu",
                $"""
                <scene base="menu">
                  <{controller} m_vBMInfoCtrl="#ticker" />
                  <change of="#root"><use id="ticker" template="Prefabs/UI/Common/ui_announce" /></change>
                </scene>
                """
            ),
            ("scenes/without_menu", """<scene base="plain"><KQ_UIBase /></scene>""")
        );
        Scenes.Load("menu");
        Step();
    }

    public KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    /// <summary>The names of all callbacks that have run. See <see cref="CallbackNamed"/>.</summary>
    public List<string> CallbacksThatRan { get; } = [];

    /// <summary>Number of open popups.</summary>
    public int OpenPopupCount => Screen.a_vPopupUIs!.Children.Count(popup => popup.Active);

    /// <summary>Returns a callback that adds this name to <see cref="CallbacksThatRan"/>.</summary>
    public Callback CallbackNamed(string what) => new(CallbacksThatRan, nameof(CallbacksThatRan.Add), what);

    /// <summary>Waits until opening animations have ended.</summary>
    public void WaitForAnimations() => Wait(SettleSeconds);
}
