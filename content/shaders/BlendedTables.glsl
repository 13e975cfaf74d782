// A colour table on its way to the next one.
uniform sampler2D _LutB;
uniform float _Blend;

vec4 Shade(vec2 source, vec4 color) {
    return mix(texture(_MainTex, source), texture(_LutB, source), _Blend);
}
