using System.Xml;
using System.Xml.Linq;

namespace Orvane.Engine;

/// <summary>
/// For the small assets that stay XML. Every mistake is an <see cref="XmlException"/> that knows its line.
/// </summary>
public static class XmlAsset
{
    public static XElement Root(byte[] bytes, string name)
    {
        var root = XElement.Load(new MemoryStream(bytes), LoadOptions.SetLineInfo);
        return root.Name == name ? root : throw root.Mistake($"the file must begin with <{name}>");
    }

    public static XmlException Mistake(this XObject place, string what) =>
        new($"{what}.", null, ((IXmlLineInfo)place).LineNumber, ((IXmlLineInfo)place).LinePosition);

    public static T Read<T>(this XAttribute attribute, Func<string, T> parse)
    {
        try
        {
            return parse(attribute.Value);
        }
        catch (Exception failure) when (failure is FormatException or ArgumentException or OverflowException)
        {
            throw attribute.Mistake($"{attribute} can't be read: {failure.Message.TrimEnd('.')}");
        }
    }

    public static XAttribute Needed(this XElement element, string name) =>
        element.Attribute(name) ?? throw element.Mistake($"<{element.Name}> needs \"{name}\"");

    public static void Allow(this XElement element, params string[] names)
    {
        if (element.Attributes().FirstOrDefault(attribute => !names.Contains(attribute.Name.LocalName)) is { } stranger)
            throw stranger.Mistake($"<{element.Name}> has no \"{stranger.Name}\"");
    }
}
