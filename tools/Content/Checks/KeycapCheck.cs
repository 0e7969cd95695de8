namespace Orvane.Content;

/// <summary>A drawn key says what it is to some players only, unless it asks whose hands are on what.</summary>
internal static class KeycapCheck
{
    public static IEnumerable<string> Faults(SceneObject layout) =>
        from sprite in layout.FindAll<Sprite>(alsoInactive: true)
        where sprite.SpriteName == "keycap" && !sprite.Owner.Get<Keycap>().Exists()
        select $"\"{sprite.Owner.Name}\" shows a key as one player has it: make it a <keycap>";
}
