in vec2 vUv;
out vec4 result;

uniform sampler2D picture;
uniform sampler2D halo;

// xy: the distance between samples. z: the brightness on screen from which a pixel shines.
uniform vec4 look[1];

vec3 glowing(vec2 offset) {
    vec4 c = texture(picture, vUv + offset * look[0].xy);
    return c.rgb * min(c.a + smoothstep(look[0].z, 1.0, min(c.r, min(c.g, c.b))) * 0.35, 1.0);
}

vec3 pair(float offset) {
    return texture(picture, vUv + look[0].xy * offset).rgb + texture(picture, vUv - look[0].xy * offset).rgb;
}

void main() {
#if defined(GATHER)
    vec3 c = (glowing(vec2(-1.0, -1.0)) + glowing(vec2(1.0, -1.0)) + glowing(vec2(-1.0, 1.0)) + glowing(vec2(1.0, 1.0))) * 0.25;
#elif defined(BLUR)
    vec3 c = texture(picture, vUv).rgb * 0.227 + pair(1.385) * 0.316 + pair(3.231) * 0.0703;
#elif defined(MERGE)
    vec3 c = texture(picture, vUv).rgb * 0.7 + texture(halo, vUv).rgb;
#else
    vec3 c = 1.0 - (1.0 - texture(picture, vUv).rgb) * (1.0 - texture(halo, vUv).rgb);
    c *= 1.0 - smoothstep(0.35, 0.95, length((vUv - 0.5) * vec2(1.05, 1.15))) * 0.42;
#endif
    result = vec4(c, 1.0);
}
