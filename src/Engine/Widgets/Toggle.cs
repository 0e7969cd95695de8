namespace Orvane.Engine;

/// <summary>On or off, flipped by a click. The button on the same object shows it as chosen.</summary>
public sealed class Toggle : Component, ITouchListener
{
    private bool value;

    /// <summary>Run after every change, whether the player or code made it.</summary>
    public List<Callback> Changed { get; } = [];

    /// <summary>Of the toggles of one group in a scene only one is on, and a click never turns it off.</summary>
    public string Group { get; set; } = "";

    /// <summary>Objects that are active exactly while it is on, such as a tab's page.</summary>
    public List<SceneObject?> Shows { get; set; } = [];

    public bool Value
    {
        get => value;
        set
        {
            if (value == this.value)
                return;
            SetSilently(value);
            Changed.Run();
        }
    }

    /// <summary>Without running its own <see cref="Changed"/>.</summary>
    public void SetSilently(bool on)
    {
        if (on && Group != "")
            TurnOthersOff();
        value = on;
        Show();
    }

    public void OnClick() => Value = Group != "" || !Value;

    protected override void OnCreate()
    {
        base.OnCreate();
        Show();
    }

    private void Show()
    {
        Owner.Get<Button>().OrNull()?.Chosen = value;
        foreach (var shown in Shows)
            shown.OrNull()?.SetActive(value);
    }

    private void TurnOthersOff()
    {
        var top = Owner;
        while (top.Parent.Exists())
            top = top.Parent;
        foreach (var other in top.FindAll<Toggle>(alsoInactive: true))
        {
            if (other != this && other.Group == Group)
                other.Value = false;
        }
    }
}
