namespace Orvane.Engine;

/// <summary>
/// A switch that is on or off, and changes with a click. The button on the same object looks chosen while it is on.
/// </summary>
public sealed class Toggle : Component, ITouchListener
{
    private bool value;

    /// <summary>Run after each change, by the player or by code.</summary>
    public List<Callback> Changed { get; } = [];

    /// <summary>
    /// The name of a group, or empty. Only one toggle of a group is on, and it stays on if the player clicks it.
    /// </summary>
    public string Group { get; set; } = "";

    /// <summary>Objects that are active while the toggle is on, such as the page of a tab.</summary>
    public List<SceneObject?> Shows { get; set; } = [];

    /// <summary>True if the toggle is on.</summary>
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

    /// <summary>
    /// Changes the value without running <see cref="Changed"/>. Other toggles of the group still run theirs.
    /// </summary>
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

    /// <summary>Updates the button and the objects that the toggle shows.</summary>
    private void Show()
    {
        Owner.Get<Button>().OrNull()?.Chosen = value;
        foreach (var shown in Shows)
            shown.OrNull()?.SetActive(value);
    }

    private void TurnOthersOff()
    {
        var root = Owner;
        while (root.Parent.Exists())
            root = root.Parent;

        foreach (var other in root.FindAll<Toggle>(alsoInactive: true))
        {
            if (other != this && other.Group == Group)
                other.Value = false;
        }
    }
}
