using System.Xml;
using System.Xml.Linq;

namespace Orvane.Engine;

/// <summary>
/// Helps to read small assets that are XML files. All errors are <see cref="XmlException"/>s with the line and column
/// in the file.
/// </summary>
public static class XmlAsset
{
    /// <summary>Returns the root element, which must have this name.</summary>
    public static XElement Root(byte[] bytes, string name)
    {
        var root = XElement.Load(new MemoryStream(bytes), LoadOptions.SetLineInfo);
        return root.Name == name ? root : throw root.CreateError($"the file must begin with <{name}>");
    }

    /// <summary>Creates an exception for a mistake in this element or attribute.</summary>
    public static XmlException CreateError(this XObject place, string message)
    {
        IXmlLineInfo position = place;
        return new XmlException($"{message}.", innerException: null, position.LineNumber, position.LinePosition);
    }

    public static T Read<T>(this XAttribute attribute, Func<string, T> parse)
    {
        try
        {
            return parse(attribute.Value);
        }
        catch (Exception failure) when (failure is FormatException or ArgumentException or OverflowException)
        {
            throw attribute.CreateError($"{attribute} can't be read: {failure.Message.TrimEnd('.')}");
        }
    }

    /// <summary>Returns an attribute that the element must have.</summary>
    public static XAttribute Needed(this XElement element, string name) =>
        element.Attribute(name) ?? throw element.CreateError($"<{element.Name}> needs \"{name}\"");

    /// <summary>Throws an exception if the element has other attributes than these.</summary>
    public static void CheckAttributeNames(this XElement element, params string[] allowedNames)
    {
        foreach (var attribute in element.Attributes())
        {
            if (!allowedNames.Contains(attribute.Name.LocalName))
                throw attribute.CreateError($"<{element.Name}> has no \"{attribute.Name}\"");
        }
    }
}
