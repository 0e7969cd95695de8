namespace Orvane.Game.Tests;

/// <summary>A client on an empty menu screen. It records which callbacks have run.</summary>
public sealed class ScreenClient : GameClient
{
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
            ("scenes/elsewhere", """<scene base="plain"><KQ_UIBase /></scene>""")
        );
        Scenes.Load("menu");
        Step();
    }

    public KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    public List<string> Ran { get; } = [];

    public int Popups => Screen.a_vPopupUIs!.Children.Count(popup => popup.Active);

    public Callback Note(string what) => new(Ran, nameof(Ran.Add), what);

    /// <summary>Waits until opening animations have ended.</summary>
    public void Settle() => Wait(0.3f);
}
